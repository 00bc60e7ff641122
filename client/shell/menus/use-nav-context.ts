/*
 * Gathers from the workspace, its member and the site's policy what the menu is filtered by.
 */
import { currentSitePolicy } from '#client/core/workspace/site-policy.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import type { NavContext } from '#domain/navigation.ts'

/** What decides which menu entries this site, workspace and member get. */
export function useNavContext(): NavContext {
  // Either may be missing; its fields are then undefined, and the hook still answers with a
  // context.
  const { currentWorkspace, currentMember } = useWorkspace()
  return {
    jurisdiction: currentWorkspace?.jurisdiction_profile?.jurisdiction,
    capabilityProfile: currentWorkspace?.capability_profile,
    siteKey: currentSitePolicy()?.key,
    role: currentMember?.role,
    permissions: currentMember?.permissions,
  }
}
