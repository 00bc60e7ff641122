/*
 * Posts a user's confirmations about the tax location of a workspace. `confirm` builds the
 * request, the two exported functions supply step and body, and the table at the end finds the
 * right one by the code of an obstacle.
 */
import { apiFetch } from '../request/api-fetch.ts'

/** What the service knows of the place where a workspace pays its taxes. */
export interface TaxLocation {
  tax_location_label?: string | null
  registered_address?: string | null
  tax_location_confirmation_status?: string | null
  city_maintenance_tax_location_type?: string | null
  city_maintenance_tax_location_type_status?: string | null
}

export interface TaxLocationAnswer {
  confirmation_status: string | null
  city_maintenance_tax_location_type: string | null
  city_maintenance_tax_location_type_status: string | null
}

/**
 * The id is encoded to stay a single path segment. `step` goes in as it is, because it may hold a
 * slash, as in `city-maintenance-tax/confirm`.
 */
async function confirm(workspaceId: string, step: string, body: unknown): Promise<TaxLocationAnswer> {
  const path = `/api/workspaces/${encodeURIComponent(workspaceId)}/tax-location/${step}`
  const response = await apiFetch(path, { method: 'POST', body: JSON.stringify(body) })
  return (await response.json()) as TaxLocationAnswer
}

export const confirmTaxLocation = (workspaceId: string): Promise<TaxLocationAnswer> =>
  confirm(workspaceId, 'confirm', {})

/**
 * An empty `locationType` is sent as `urban`; a null label is sent as null.
 */
export const confirmCityMaintenanceTaxLocation = (
  workspaceId: string,
  locationType: string,
  locationLabel: string | null,
): Promise<TaxLocationAnswer> =>
  confirm(workspaceId, 'city-maintenance-tax/confirm', {
    location_type: locationType || 'urban',
    evidence: { confirmed_location_label: locationLabel },
  })

/**
 * Actions share one signature, so a caller can pass all three arguments without knowing which it
 * runs; `confirmTaxLocation` ignores the last two. A code without an entry gives undefined, which
 * the caller has to handle.
 */
interface FixAction {
  run: (workspaceId: string, locationType: string, locationLabel: string | null) => Promise<TaxLocationAnswer>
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
