/*
 * Sorts what was read from a registration into the shape of a workspace record. The identifiers
 * and the framework move into the jurisdiction profile, the identifier's type is dropped, and the
 * remaining fields stay at the top level.
 */
import { type JurisdictionProfile, standardOfFramework } from '#domain/jurisdictions/index.ts'
import type { NormalizedRegistration } from '#domain/registration/index.ts'
import type { Workspace } from '#domain/workspaces/record.ts'

/** What was read, by its places in the record. The framework decides the standard. */
export function factsRead(fields: NormalizedRegistration, profile: JurisdictionProfile): Partial<Workspace> {
  const { legal_identifier_type: _, legal_identifier, tax_identifier, accounting_framework, ...plain } = fields
  const standard = standardOfFramework(accounting_framework)
  const identity = { legal_identifier, tax_identifier, accounting_framework }
  // Undefined entries must go, since spreading them would erase what the profile already holds.
  // With only a tax identifier read, the profile keeps its legal identifier and framework. A null
  // is kept and does overwrite.
  const told = Object.fromEntries(Object.entries(identity).filter(([, value]) => value !== undefined))
  return {
    ...plain,
    ...(standard && { accounting_standard: standard }),
    jurisdiction_profile: { ...profile, ...told },
  }
}
