/*
 * Turns a workspace into the three choices its view screen offers, and an edited set of choices
 * back into a change to send. viewChoicesOf supplies the state that viewChanges later takes as
 * before, so both sides hold defaults already filled in.
 */
import { defaultPayrollFeatures } from './payroll-features.ts'
import type { WorkspaceChange } from './profile-patch.ts'
import type { Workspace } from './record.ts'
import { isTimelineEnabled, storedPayrollFeatures } from './settings.ts'

/** What a company chooses to see of the product. */
export interface ViewChoices {
  payrollFeatures: string[]
  timeline: boolean
  crossBorder: boolean
}

export const viewChoicesOf = ({ settings, enterprise_scale, capability_profile }: Workspace): ViewChoices => ({
  payrollFeatures: storedPayrollFeatures(settings) ?? defaultPayrollFeatures(enterprise_scale),
  timeline: isTimelineEnabled(settings),
  crossBorder: capability_profile?.cross_border_enabled === true,
})

/**
 * Two lists with the same names in another order count as equal. The copy is needed because sort
 * would reorder the caller's list.
 */
const inOrder = (keys: readonly string[]): string => [...keys].sort().join()

/** Only what was changed, so that a colleague's other choices stand. */
export function viewChanges(before: ViewChoices, chosen: ViewChoices): WorkspaceChange {
  // An unchanged choice makes its condition false, and spreading false adds nothing.
  const view_config = {
    ...(inOrder(chosen.payrollFeatures) !== inOrder(before.payrollFeatures) && {
      payroll: { enabled_features: chosen.payrollFeatures },
    }),
    ...(chosen.timeline !== before.timeline && { timeline: { enabled: chosen.timeline } }),
  }
  // Settings are left out altogether when view_config is empty, so equal choices give {}.
  // Switching the timeline on alone gives { settings: { view_config: { timeline: { enabled: true }
  // } } }.
  return {
    ...(Object.keys(view_config).length > 0 && { settings: { view_config } }),
    ...(chosen.crossBorder !== before.crossBorder && {
      capability_profile: { cross_border_enabled: chosen.crossBorder },
    }),
  }
}
