// A reflection over everything that is drawn until it is cleared. The normals pick it from the texture, as the
// viewer sees them.
#pragma once

struct _TBActorNodeInstance;
struct _TBTexture;

// With a node it turns along with that.
void SetEnvironmentMap(_TBTexture* texture, const _TBActorNodeInstance* node);
// It stays in its place while the node turns.
void SetEnvironmentMap(_TBTexture* unused, _TBTexture* texture, const _TBActorNodeInstance* node);
void ClearEnvironmentMap();
