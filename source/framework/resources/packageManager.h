// Decides which packages are in memory. The game only says how much it wants each one: Update, once a frame, loads
// what is wanted most, one package at a time, and drops what is wanted less when memory runs short.
// At priority 0 a package is never loaded, but one that is loaded stays until its memory is needed.
// A package that is missing, damaged or too large goes back to priority 0, with a line on the log, so that nothing
// waits for it for ever.
// Where one that is only wished for doesn't fit, loading rests until a priority changes or packages are flushed:
// to make room for it others were dropped, and they would be fetched back and dropped again without end.
// An actor's event may unload the package that the actor plays from: it goes with the next Update.
#pragma once

#include <array>
#include <cstdint>
#include <list>
#include <string>

#include "bKernel/package.h"
#include "core/gameObject.h"
#include "resources/packageNames.h"

struct _TBEventData;

enum QGM_EPakPriority {
    QGM_PRIORITY_NOTNEEDED,
    QGM_PRIORITY_LOW,
    QGM_PRIORITY_MEDIUM,
    QGM_PRIORITY_HIGH,
    QGM_PRIORITY_NEEDED,
    QGM_PRIORITY_COUNT
};

class QGM_Package {
  public:
    explicit QGM_Package(const std::string& name);

    const char* GetName() const { return m_name.c_str(); }
    QGM_EPakPriority GetPriority() const { return m_priority; }
    void SetPriority(QGM_EPakPriority priority, int unloadNow = 0);  // unloadNow counts for priority 0 only

    std::string m_name;
    NameCRC m_nameCRC;
    int m_size = 0;                      // bytes of the heap that it takes while loaded; 0 until it was loaded once
    _TBPackageIndex* m_index = nullptr;  // while it is loading or loaded
    bool m_loaded = false;               // its resources can be used
    bool m_sticky = false;               // spared by a soft flush

  private:
    friend class QGM_PackageManager;

    int Load(_TBPackageIndex* allPackages);  // begins it; 1 when it is under way
    bool Fixup();                            // false when memory is short
    bool LoadResources();
    void FreeMemory();
    void Unload();
    bool IsPlaying() const;

    QGM_EPakPriority m_priority = QGM_PRIORITY_NOTNEEDED;
    uint64_t m_loadStart = 0;
    float m_estimate = 0;  // seconds that loading takes; 0 until a load has begun
    int m_failures = 0;
    bool m_madeFlush = false;  // everything else had to go once for it, since its priority was set
    bool m_leaving = false;
    bool m_unusable = false;  // stays at priority 0 for good
    bool m_reported = false;
    bool m_memoryFreed = false;  // its resources live without it
};

class QGM_PackageManager : public QGM_Object {
  public:
    QGM_PackageManager();
    QGM_PackageManager(const QGM_PackageManager&) = delete;
    ~QGM_PackageManager();

    void CreatePackageInfo();  // makes the game's packages known
    void Update();
    void CreateGUI();  // describes its debug menus

    // Letters of names may be of either case. A name that isn't known yet becomes a package at priority 0.
    QGM_Package* GetPackageHandle(const std::string& name);
    QGM_Package* GetPackageHandleByCRC(NameCRC name);      // NULL when unknown
    QGM_Package* GetPackageHandleByIndexCRC(uint32_t id);  // the engine's package id, shifted right by one

    QGM_Package* SetPackagePriority(const std::string& name, QGM_EPakPriority priority, int unloadNow = 0);
    QGM_Package* SetMiscPackagePriority(QGM_EMiscPackage package, QGM_EPakPriority priority, int unloadNow = 0) {
        return SetPackagePriority(MiscPackageName(package), priority, unloadNow);
    }
    void SetCharPackagePriority(QGM_ECharacter character, QGM_EPakPriority priority) {
        SetPackagePriority(CharPackageName(character), priority);
    }
    void SetRobotPackagePriority(QGM_ERobot robot, int variant, QGM_EPakPriority priority) {
        SetPackagePriority(RobotPackageName(robot, variant), priority);
    }
    void SetRobotSpeechPackagePriority(QGM_ERobot robot, QGM_EPakPriority priority) {
        SetPackagePriority(RobotSpeechPackageName(robot), priority);
    }
    void SetRoomPackagePriority(QGM_ELevel level, int room, QGM_EPakPriority priority) {
        SetPackagePriority(RoomPackageName(level, room % kRoomsPerLevel), priority);
    }
    void SetArenaPackagePriority(QGM_ELevel level, int variant, QGM_EPakPriority priority) {
        SetPackagePriority(ArenaPackageName(level, variant), priority);
    }
    void SetCutscenePackagePriority(QGM_ELevel level, int scene, QGM_EPakPriority priority) {
        SetPackagePriority(CutScenePackageName(level, scene), priority);
    }
    void SetCutsceneSfxPackagePriority(QGM_ELevel level, int scene, QGM_EPakPriority priority) {
        SetPackagePriority(CutSceneSfxPackageName(level, scene), priority);
    }
    void SetMinigamePackagePriority(QGM_EMinigamePak package, QGM_EPakPriority priority) {
        SetPackagePriority(MinigamePackageName(package), priority);
    }
    void SetSplashPackagePriority(QGM_ESplashPak package, QGM_EPakPriority priority) {
        SetPackagePriority(SplashPackageName(package), priority);
    }
    void ResetPackagePriorities(QGM_EPakPriority priority);  // of every package

    // The least wanted one; 0 when none below that priority is loaded. Modes call it until a large allocation of
    // their own has room.
    int UnloadLowPriorityPackage(int below);
    void Flush(int hard);     // unloads everything, but sticky packages only when hard
    void FlushSfx(int hard);  // unloads sounds, but those that are wanted only when hard

    int IsLoading() const { return m_loading || m_wasLoading; }
    int FinishedLoading() const { return m_finished; }
    int FinishedLoadingNeeded() const;  // whether everything of the highest priority is there
    // Its bytes there, or 0. The outer package is NULL for a file of its own.
    int FindOnDisc(const std::string& name, _TBPackageIndex** outer = nullptr) const;
    int IsPackageLoaded(const std::string& name) { return GetPackageHandle(name)->m_loaded; }
    int GetMemoryUsed() const;
    int GetMemoryNeeded() const;  // by loaded packages of the highest priority

    const std::list<QGM_Package>& GetPackages(QGM_EPakPriority priority) const { return m_packages[priority]; }

    _TBPackageIndex* m_allPackages;  // the package that holds them; NULL when the disc lacks it
    float m_progress = 0;            // of loading what is needed, 0 to 1; never goes back while something loads

  private:
    friend class QGM_Package;

    static void LoadCallback(const char* event, const char* text, const _TBEventData* data, void* context);

    void Move(QGM_Package& package, QGM_EPakPriority priority);
    void GiveUp(QGM_Package& package, const char* reason, bool forGood);
    void FinishLoad();
    void StartLoad();
    bool MakeRoom(const QGM_Package& package, int length);
    int Obtainable(const QGM_Package& package) const;
    void LoadFirst(QGM_Package& package);
    void RunShort(QGM_Package& package);
    void UpdateLoadingTimes();

    std::array<std::list<QGM_Package>, QGM_PRIORITY_COUNT> m_packages;  // the longest wanted first
    QGM_Package* m_loadingPackage = nullptr;                            // until it was fixed up
    bool m_loading = false;                                             // until the engine reports its end
    bool m_wasLoading = false;
    bool m_finished = true;
    bool m_resting = false;  // the next package has no place
    bool m_changed = false;  // a package arrived or left
    uint64_t m_loadingStart = 0;
};

inline QGM_PackageManager* g_packageManager = nullptr;
