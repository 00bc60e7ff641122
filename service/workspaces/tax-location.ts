/*
 * Works out where a company pays tax and whose policies apply to it, from its credit code and
 * registered address. A location has two halves, policy and place, each derived on its own with
 * the code tried before the address. A save goes through relocate, which keeps what people chose
 * or confirmed as long as the division stays the same; the confirm functions turn inferred values
 * into confirmed ones. These functions don't touch the database: they return the location to
 * store, and the very same object when nothing has changed.
 */
import type { CityMaintenanceTaxLocationType } from '#domain/blockers.ts'
import { accountingDay } from '#domain/dates.ts'
import { Regions, regionLabel, regionOfUscc } from '#domain/regions/index.ts'
import { normalizeUscc, usccPattern } from '#domain/registration/index.ts'
import type { LocationPreview, TaxLocationConfirmation } from '#domain/workspaces/api.ts'
import type { StoredTaxLocation } from '#domain/workspaces/record.ts'
import { refuse } from '../core/refusal.ts'
import { type Division, divisionDataVersion, divisionOfAddress, divisionOfCode } from '../regions/index.ts'

interface Registration {
  creditCode: string | null
  address: string | null
}

type Policy = Pick<StoredTaxLocation, 'policy_jurisdiction_code' | 'policy_location_source'>
/**
 * Leaves out the confirmations and the effective date, which come from people confirming a place
 * and not from deriving it.
 */
type Place = Omit<StoredTaxLocation, keyof Policy | 'confirmations' | 'tax_location_effective_from'>

const nationwide: Policy = { policy_jurisdiction_code: null, policy_location_source: 'jurisdiction_profile' }

/**
 * The result when neither code nor address leads to a division. Its null label is what makes known
 * refuse a confirmation.
 */
const noPlace: Place = {
  tax_location_administrative_division_code: null,
  tax_location_label: null,
  tax_location_confirmation_status: null,
  tax_location_confidence: null,
  tax_location_data_version: null,
  city_maintenance_tax_location_type: null,
  city_maintenance_tax_location_type_status: null,
}

const policyCodeOf = (division: Division | undefined): string | null => {
  if (!division) return null
  const region = (level: string) =>
    Regions.find((entry) => entry.level === level && entry.usccPrefix && division.code.startsWith(entry.usccPrefix))
  // A division's code can match the prefix of a city and of its province, so the narrower one is
  // tried first. Null when neither has an entry.
  return (region('city') ?? region('province'))?.code ?? null
}

/** Whose policies apply: the credit code says it best, then the address; else only those of the whole country. */
function derivePolicy({ creditCode, address }: Registration): Policy {
  // A code without a known region falls through to the address, just as a missing code does.
  const region = creditCode && regionOfUscc(creditCode)
  if (region) return { policy_jurisdiction_code: region.code, policy_location_source: 'uscc' }
  const code = policyCodeOf(address ? divisionOfAddress(address) : undefined)
  return code ? { policy_jurisdiction_code: code, policy_location_source: 'registered_address' } : nationwide
}

/** Only a candidate: whether a district's villages count as city is for the tax office to say. */
function cityMaintenanceTypeOf({ level, name }: Division): CityMaintenanceTaxLocationType | null {
  // A whole province is too wide to tell. A prefecture counts as urban whatever its name; below it
  // the last character decides, so 浦东新区 gives urban and 嘉善县 gives county_town.
  if (level === 'province') return null
  return level === 'prefecture' || /[区市]$/.test(name) ? 'urban' : 'county_town'
}

/**
 * Whatever is placed here is inferred, never confirmed. Where the type is null its status becomes
 * null too, so there is no status without a type.
 */
function placeAt(division: Division, confidence: 'high' | 'medium', label = division.path): Place {
  const type = cityMaintenanceTypeOf(division)
  return {
    tax_location_administrative_division_code: division.code,
    tax_location_label: label,
    tax_location_confirmation_status: 'inferred',
    tax_location_confidence: confidence,
    tax_location_data_version: divisionDataVersion(),
    city_maintenance_tax_location_type: type,
    city_maintenance_tax_location_type_status: type && 'inferred',
  }
}

function derivePlace({ creditCode, address }: Registration): Place {
  // The third to eighth characters of a credit code name a division: 91310115 at the start gives
  // 310115.
  const code = creditCode?.slice(2, 8)
  const located = code && divisionOfCode(code)
  if (located) {
    // A code known only through its parent division lowers the confidence to medium, and the label
    // says so. A place found by address gets no more than medium either.
    const { division, isFallback } = located
    const label = isFallback ? `${division.path}（代码中的区划 ${code} 已调整，按上级区划识别）` : division.path
    return placeAt(division, isFallback ? 'medium' : 'high', label)
  }
  const division = address ? divisionOfAddress(address) : undefined
  return division ? placeAt(division, 'medium') : noPlace
}

interface LocationChange {
  stored: StoredTaxLocation | null
  before: Registration
  after: Registration
  /** Undefined when the save doesn't speak of it, null to have it worked out anew. */
  chosenPolicy: string | null | undefined
}

/** The location after a save. What people chose or confirmed stands until the place itself changes. */
export function relocate({ stored, before, after, chosenPolicy }: LocationChange): StoredTaxLocation {
  // A company without a stored location counts as moved, so its first save derives one.
  const hasMoved = !stored || before.creditCode !== after.creditCode || before.address !== after.address
  // Leaving the policy out of a save differs from sending null: null goes on, to have the policy
  // derived again.
  if (stored && !hasMoved && chosenPolicy === undefined) return stored
  const place = hasMoved ? derivePlace(after) : stored
  // A new address within the same division keeps the whole stored place, with its label,
  // confidence and confirmations. Two unknown places, both with a null code, count as the same as
  // well. In a new division the confirmations are dropped and the effective date is cleared, since
  // they spoke of the old one.
  const isSamePlace =
    stored !== null &&
    place.tax_location_administrative_division_code === stored.tax_location_administrative_division_code
  return {
    ...(isSamePlace ? stored : { ...place, tax_location_effective_from: null }),
    ...policyAfter(stored, after, chosenPolicy),
  }
}

/**
 * A region picked by hand that equals the derived one is stored as derived, so it follows a later
 * move; any other is marked 'manual' and stays.
 */
function policyAfter(
  stored: StoredTaxLocation | null,
  registration: Registration,
  chosen: string | null | undefined,
): Policy {
  const derived = derivePolicy(registration)
  if (chosen) {
    return chosen === derived.policy_jurisdiction_code
      ? derived
      : { policy_jurisdiction_code: chosen, policy_location_source: 'manual' }
  }
  // Only a save that doesn't mention the policy keeps a manual choice. With null the choice is
  // given up for the derived policy.
  const isKept = chosen === undefined && stored?.policy_location_source === 'manual'
  return isKept
    ? { policy_jurisdiction_code: stored.policy_jurisdiction_code, policy_location_source: 'manual' }
    : derived
}

export const confirmationOf = (location: StoredTaxLocation | null): TaxLocationConfirmation => ({
  confirmation_status: location?.tax_location_confirmation_status ?? null,
  city_maintenance_tax_location_type: location?.city_maintenance_tax_location_type ?? null,
  city_maintenance_tax_location_type_status: location?.city_maintenance_tax_location_type_status ?? null,
})

function known(location: StoredTaxLocation | null): StoredTaxLocation {
  if (location?.tax_location_label) return location
  throw refuse(409, 'TAX_LOCATION_PROFILE_MISSING', '尚未识别到税务所在地，请先填写注册地址或统一社会信用代码')
}

/**
 * The first confirmation stands: a repeat returns the stored object, with its person, time and
 * effective date. The effective date is the accounting day of the confirmation, not of the move.
 */
export function confirmPlace(stored: StoredTaxLocation | null, by: string, now: Date): StoredTaxLocation {
  const location = known(stored)
  if (location.tax_location_confirmation_status === 'confirmed') return location
  return {
    ...location,
    tax_location_confirmation_status: 'confirmed',
    tax_location_effective_from: accountingDay(now),
    confirmations: { ...location.confirmations, place: { by, at: now.toISOString() } },
  }
}

export function confirmCityMaintenanceType(
  stored: StoredTaxLocation | null,
  type: CityMaintenanceTaxLocationType,
  { by, now, evidence }: { by: string; now: Date; evidence: Record<string, unknown> },
): StoredTaxLocation {
  const location = known(stored)
  const isConfirmed = location.city_maintenance_tax_location_type_status === 'confirmed'
  // Confirming the same type again changes nothing, but another type replaces the earlier
  // confirmation along with its evidence. The confirmation of the place is carried over, and isn't
  // required first.
  if (isConfirmed && location.city_maintenance_tax_location_type === type) return location
  return {
    ...location,
    city_maintenance_tax_location_type: type,
    city_maintenance_tax_location_type_status: 'confirmed',
    confirmations: { ...location.confirmations, city_maintenance_tax: { by, at: now.toISOString(), evidence } },
  }
}

/** What a code that is being typed says about the company's place. */
export function previewLocation(typedCode: string, address: string | null): LocationPreview {
  const code = normalizeUscc(typedCode)
  // An unfinished code fails the pattern and is treated as absent, so policy and place then rest
  // on the address alone.
  const creditCode = usccPattern.test(code) ? code : null
  const located = creditCode ? divisionOfCode(creditCode.slice(2, 8)) : undefined
  const registration = { creditCode, address }
  const policy = derivePolicy(registration)
  const place = derivePlace(registration)
  // A code is valid only if it both fits the pattern and names a known division. The formatted
  // address comes from the code alone, while the tax location label may come from the address.
  // Under nationwide policies the code stays null and the label is that of CN.
  return {
    valid: located !== undefined,
    uscc_normalized: code,
    uscc_formatted_address: located?.division.path ?? null,
    policy_jurisdiction_code: policy.policy_jurisdiction_code,
    policy_jurisdiction_label: regionLabel(policy.policy_jurisdiction_code ?? 'CN'),
    policy_source: policy.policy_location_source,
    administrative_division_code: place.tax_location_administrative_division_code,
    administrative_division_data_version: divisionDataVersion(),
    tax_location_label: place.tax_location_label,
    city_maintenance_tax_location_type: place.city_maintenance_tax_location_type,
    city_maintenance_tax_location_type_status: place.city_maintenance_tax_location_type_status,
  }
}
