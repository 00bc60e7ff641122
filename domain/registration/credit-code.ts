/** Digits and capitals without I, O, S, V and Z, which are easily misread. */
export const usccPattern = /^[0-9A-HJ-NP-RTUWXY]{18}$/

/** Authority 9 (market regulation), kind of organisation, six digits of the place, the rest. */
const businessCode = /^9([0-9A-HJ-NP-RTUWXY])\d{6}[0-9A-HJ-NP-RTUWXY]{10}$/

/** The form in which a code is stored and compared, however it was typed. */
export const normalizeUscc = (code: string | null | undefined): string =>
  (code ?? '').normalize('NFKC').trim().toUpperCase()

export function entityTypeFromUscc(code: string | null | undefined): 'enterprise' | 'individual_business' | null {
  const kind = businessCode.exec(normalizeUscc(code))?.[1]
  if (kind === '1') return 'enterprise'
  return kind === '2' ? 'individual_business' : null
}
