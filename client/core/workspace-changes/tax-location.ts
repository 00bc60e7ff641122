/*
 * Sends the two confirmations about a company's tax location and maps each obstacle code to the
 * one that removes it, together with the message for success. A caller looks up the code and runs
 * what it finds with the same three arguments; a code without an entry has no one-click repair.
 */
import type { CityMaintenanceTaxLocationType } from '#domain/blockers.ts'
import { type TaxLocationConfirmation, workspacesApi } from '#domain/workspaces/api.ts'
import { call } from '../request/call.ts'

export const confirmTaxLocation = (workspaceId: string): Promise<TaxLocationConfirmation> =>
  call(workspacesApi.confirmTaxLocation, { params: { workspace_id: workspaceId } })

export const confirmCityMaintenanceTaxLocation = (
  workspaceId: string,
  locationType: string,
  locationLabel: string | null,
): Promise<TaxLocationConfirmation> =>
  call(workspacesApi.confirmCityMaintenanceTax, {
    params: { workspace_id: workspaceId },
    body: {
      location_type: locationType as CityMaintenanceTaxLocationType,
      evidence: { confirmed_location_label: locationLabel },
    },
  })

interface FixAction {
  /**
   * The wider of the two signatures. confirmTaxLocation fits it because it simply ignores the type
   * and the label.
   */
  run: typeof confirmCityMaintenanceTaxLocation
  success: string
}

/** Obstacles that one click removes, by their code. */
export const BlockerFixActions: Partial<Record<string, FixAction>> = {
  TAX_LOCATION_CONFIRMATION_REQUIRED: { run: confirmTaxLocation, success: '税务所在地已确认' },
  CITY_MAINTENANCE_TAX_LOCATION_CONFIRMATION_REQUIRED: {
    run: confirmCityMaintenanceTaxLocation,
    success: '城建税所在地类型已确认',
  },
}
