import type { Day } from '#domain/dates.ts'
import type { ReviewContractType } from '#domain/legal/review/catalogues.ts'
import { type Party, partiesIn } from '../../reading/parties.ts'
import { plainSigns } from '../../reading/plain-signs.ts'
import { otherSide, payingSide, rolesIn, type Side, sideNames } from '../../reading/roles.ts'
import { tidied } from '../../reading/tidied.ts'
import { type Price, priceOf } from '../../terms/price.ts'
import { signedIn } from '../../terms/signed.ts'
import { statementsOf } from '../../terms/statements.ts'
import { type Clause, clausesOf } from './clauses.ts'
import { inPlainWords, sentencesOf } from './plain-sentences.ts'
import { contractTypeOf } from './signs.ts'
import { type TermsOfWork, termsOfWorkIn } from './terms-of-work.ts'

export interface Sentence {
  /** As it stands in the contract. */
  written: string
  /** As rules read it. */
  plain: string
  clause: Clause
}

export interface ReadContract {
  type: ReviewContractType
  clauses: Clause[]
  sentences: Sentence[]
  /** Who pays for what the other one does. */
  payer: Side
  parties: Partial<Record<Side, Party>>
  total: Price
  signed?: Day | undefined
  /** Of a labour contract. */
  work?: TermsOfWork
  /** Else what wasn't read may hold whatever seems to be missing. */
  isWhole: boolean
}

const sides: readonly Side[] = ['party_a', 'party_b']

const count = (text: string, sign: RegExp): number => text.match(sign)?.length ?? 0

/** Who gives something for use or sale is usually named first. */
const paidBySecond: readonly ReviewContractType[] = ['rental', 'franchise', 'license', 'agency']

/** Whoever is to perform owes this, too. */
const ofBreach = /违约金|保证金|押金|赔偿/

function payerIn(plain: string, type: ReviewContractType): Side {
  const paying = (side: Side) =>
    count(
      plain,
      new RegExp(`${sideNames[side]}(?:应|须|需|同意|逾期|未按)?[^。,;]{0,24}(?:支付|付款|付清|缴纳|归还)`, 'g'),
    )
  const [one, other] = [paying('party_a'), paying('party_b')]
  if (one === other) return paidBySecond.includes(type) ? 'party_b' : 'party_a'
  return one > other ? 'party_a' : 'party_b'
}

/** By what the two are called. A borrower pays: a lender hands money over as well, but can't be late with it. */
function payerByRole(parties: ReadContract['parties'], roles: ReadonlyMap<string, Side>, type: ReviewContractType) {
  const called = sides.flatMap((side): [string, Side][] => {
    const role = parties[side]?.role
    return role ? [[role, side]] : []
  })
  const paying = payingSide(new Map(called))
  if (paying || type === 'loan') return paying ?? payingSide(roles)
  return type === 'labor' ? 'party_a' : undefined
}

export function readContract(pages: readonly string[], isWhole = true): ReadContract {
  const clauses = clausesOf(pages)
  const text = tidied(clauses.map((clause) => clause.text).join('\n'))
  const roles = rolesIn(text)
  const sentences = clauses.flatMap((clause) =>
    sentencesOf(clause.text).map((written) => ({ written, clause, plain: inPlainWords(written, roles) })),
  )
  const plain = sentences.map((sentence) => sentence.plain).join('')
  const duties = sentences.filter((sentence) => !ofBreach.test(sentence.plain))
  const type = contractTypeOf(text)
  const parties = partiesIn(text)
  return {
    type,
    clauses,
    sentences,
    payer: payerByRole(parties, roles, type) ?? payerIn(duties.map((sentence) => sentence.plain).join(''), type),
    parties,
    total: priceOf(statementsOf(text)),
    signed: signedIn(plainSigns(text)),
    ...(type === 'labor' && { work: termsOfWorkIn(text, plain) }),
    isWhole,
  }
}

/** Banks and the like may ask for more than others. */
export const isPrivateLoan = ({ parties }: ReadContract): boolean =>
  !sides.some((side) => /银行|信用社|信托|小额贷款|消费金融/.test(parties[side]?.name ?? ''))

export const performerOf = ({ payer }: ReadContract): Side => otherSide(payer)

/** Whose secrets are kept; where both keep them, nobody's alone. */
export function discloserOf({ sentences }: ReadContract): Side | undefined {
  const promises = sentences.filter(({ plain }) => plain.includes('保密'))
  if (promises.some(({ plain }) => /双方|任何?一方|各方|接收方/.test(plain))) return undefined
  const bound = sides.filter((side) => promises.some(({ plain }) => plain.includes(`${sideNames[side]}应`)))
  return bound.length === 1 && bound[0] ? otherSide(bound[0]) : undefined
}

/** "甲" is the one, "乙" the other. */
export const sideNamed = (letter = ''): Side | undefined =>
  letter === '甲' ? 'party_a' : letter === '乙' ? 'party_b' : undefined

/** Whom a sentence binds or blames: in "要求甲方支付" it is 甲方, in "甲方有权解除，乙方应退还" 乙方. */
export function boundBy(plain: string, contract: ReadContract): Side | 'both' {
  if (/任何一方|任一方|双方|各方|违约方|一方违/.test(plain)) return 'both'
  const [, asked] = /要求([甲乙])方/.exec(plain) ?? []
  const [, named] = /(?<![向给])([甲乙])方(?!有权|可)/.exec(plain) ?? []
  const side = sideNamed(asked ?? named)
  if (side) return side
  if (/(?:逾期|迟延|延迟|拖欠)(?:付|支付|缴|还)/.test(plain)) return contract.payer
  return /(?:逾期|迟延|延迟)(?:交|完工|履行)/.test(plain) ? performerOf(contract) : 'both'
}
