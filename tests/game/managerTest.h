// The game's managers over packages that the test describes.
#pragma once

#include <functional>

#include "bKernel/timer.h"
#include "console/host.h"
#include "engine/displayTest.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"

class ManagerTest : public DisplayTest {
  protected:
    void PutPackages(const std::vector<std::pair<std::string, std::vector<DiscFile>>>& packages) {
        std::vector<DiscFile> images;
        // The number comes from the packages before it: the first gets 4, the second 6. The
        // package around them has 2, so no two are alike.
        for (const auto& [name, files] : packages)
            images.push_back({name + ".gcp", "", WritePackage(uint32_t(images.size() + 2) * 2, files)});
        PutImages(std::move(images));
    }
    void PutImages(std::vector<DiscFile> images) { Put("allpaks.gcp", WritePackage(2, std::move(images))); }

    void StartGame() {
        StartDisplay();
        // Made before the package manager and deleted after it.
        g_resourceManager = new QGM_ResourceManager;
        LogOf([] { g_packageManager = new QGM_PackageManager; });
    }

    // Frames until the package manager has nothing to do. Returns the log.
    std::string LoadAll() {
        // The return leaves only the lambda, so the log still gets back to the caller. FAIL needs
        // a function without a result, which the lambda is.
        return LogOf([] {
            for (int frame = 0; frame < 600; ++frame) {
                // Updates before it asks, so that a priority set just now is taken up first; files
                // move on only while something is left to load.
                g_packageManager->Update();
                if (g_packageManager->FinishedLoading()) return;
                bkUpdate(BUPDATE_FILES);
                bkSleep(1, 1);
            }
            FAIL() << "still loading";
        });
    }
    void Need(const char* package) {
        g_packageManager->SetPackagePriority(package, QGM_PRIORITY_NEEDED);
        LoadAll();
    }

    ~ManagerTest() override {
        delete g_packageManager;
        delete g_resourceManager;
    }
};
