/*
 * Carries what the kinds of effects share: the definition they read parameters from, age and
 * state, and the place they are at. Update moves the state on as the lifetime runs out, and its
 * result tells whether the effect lives on.
 */
#include "effects/fxInstance.h"

#include "resources/resourceManager.h"

constexpr _QGM_Fx kNoDefinition;

// Takes m_where out of start. m_placed reads the member, which therefore has to be declared before
// it.
QGM_FxInstance::QGM_FxInstance(QGM_FxStart& start, uint32_t flags)
    : m_manager(start.manager),
      m_name(start.definition->name),
      m_nameCRC(start.definition->nameCRC),
      m_type(QGM_EFxType(start.definition->type)),
      m_definition(start.definition),
      m_where(std::move(start.where)),
      m_lifetime(start.lifetime),
      m_state(flags & QGM_FX_STARTSINITIALISING ? QGM_FXSTATE_INITIALISING : QGM_FXSTATE_ALIVE),
      m_flags(flags),
      m_value(start.value),
      m_placed(!m_where) {}

int QGM_FxInstance::Update(float seconds) {
    // Age stands still during shutdown, and an effect that shuts down has to set the death state
    // itself.
    if (m_state == QGM_FXSTATE_INITIALISING || m_state == QGM_FXSTATE_ALIVE) {
        m_age += seconds;
        if (m_age >= m_lifetime && !(m_flags & QGM_FX_ENDLESS))
            m_state = m_flags & QGM_FX_SHUTSDOWN ? QGM_FXSTATE_SHUTDOWN : QGM_FXSTATE_DEATH;
    }
    return m_state != QGM_FXSTATE_DEATH;
}

void QGM_FxInstance::Restart() {
    m_age = 0;
    m_state = QGM_FXSTATE_ALIVE;
}

const QGM_Place* QGM_FxInstance::Place() {
    // When GetPlace fails, the last place found still counts. Until the first success the result
    // is NULL.
    if (m_where && m_where->GetPlace(&m_place)) m_placed = true;
    return m_placed ? &m_place : nullptr;
}

int QGM_FxInstance::FindDefinition() {
    const auto isMine = [this](const _QGM_Fx* fx) { return fx->nameCRC == m_nameCRC && fx->type == m_type; };
    if (isMine(m_definition)) return 1;
    const _QGM_Fx* const found = g_fxData->FindEffect(m_nameCRC);
    // A definition with the same name but another type is refused, since its parameters would mean
    // something else. m_definition then points at an empty one, never at NULL, and the result is
    // 0.
    m_definition = found && isMine(found) ? found : &kNoDefinition;
    return m_definition == found;
}

EBBlendMode QGM_FxInstance::BlendMode(int parameter) const {
    const int choice = Integer(parameter);
    // Any choice other than 1 or 2 adds.
    return choice == 1 ? BBLEND_SUBTRACT : choice == 2 ? BBLEND_ALPHA : BBLEND_ADD;
}

// ---- Textures

QGM_FxTexture::QGM_FxTexture(NameCRC name)
    : m_resource(g_resourceManager->AddLastingResource(new QGM_TextureResource(bkStringCRC(kFxPackage), name))) {}

QGM_FxTexture::~QGM_FxTexture() { g_resourceManager->RemoveResource(m_resource); }
