/** Digits and capitals without I, O, S, V and Z, which are easily misread. */
export const usccPattern = /^[0-9A-HJ-NP-RTUWXY]{18}$/

/** Authority 9 (market regulation), kind of organisation, six digits of the place, the rest. */
const businessCode = /^9([0-9A-HJ-NP-RTUWXY])\d{6}[0-9A-HJ-NP-RTUWXY]{10}$/

/** The form in which a code is stored and compared, however it was typed. People paste it in groups. */
export const normalizeUscc = (code: string | null | undefined): string =>
  (code ?? '').normalize('NFKC').replace(/\s/g, '').toUpperCase()

/** What a field takes of a typed or pasted text. */
export const typedUscc = (text: string): string => normalizeUscc(text).slice(0, 18)

const letters = '0123456789ABCDEFGHJKLMNPQRTUWXY'

/** The last character follows from the others (GB 32100). */
export function hasRightCheckCharacter(code: string): boolean {
  let [sum, weight] = [0, 1]
  for (const letter of code.slice(0, 17)) {
    sum += letters.indexOf(letter) * weight
    weight = (weight * 3) % 31
  }
  return letters[(31 - (sum % 31)) % 31] === code[17]
}

export function entityTypeFromUscc(code: string | null | undefined): 'enterprise' | 'individual_business' | null {
  const kind = businessCode.exec(normalizeUscc(code))?.[1]
  if (kind === '1') return 'enterprise'
  return kind === '2' ? 'individual_business' : null
}
