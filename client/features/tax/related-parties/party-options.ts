/*
 * Turns parties into choices: id as value, legal name as label.
 */
import type { RelatedParty } from '#domain/tax/related-parties/api.ts'

export const partyOptions = (parties: readonly RelatedParty[]) =>
  parties.map(({ id, legal_name }) => ({ value: id, label: legal_name }))
