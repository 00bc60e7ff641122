import type { ReviewClauseType } from '#domain/legal/review/catalogues.ts'
import { type Contradiction, contradictionsIn } from '../../terms/contradictions.ts'
import type { ReadContract, Sentence } from '../reading/contract.ts'
import { both, type Finding } from './rule.ts'

/** What only the whole contract shows, told at one of its sentences. */
export interface WholeFinding {
  sentence: Sentence
  clause: ReviewClauseType
  finding: Finding
}

/** Told where both are asked at once, else where the deposit is agreed. */
function depositAndPenalty({ type, sentences }: ReadContract): WholeFinding[] {
  const deposits = sentences.filter(({ plain }) => /定金(?!额)/.test(plain))
  const sentence = deposits.find(({ plain }) => plain.includes('违约金')) ?? deposits[0]
  if (type === 'labor' || !sentence || !sentences.some(({ plain }) => plain.includes('违约金'))) return []
  const finding = both(
    'yellow',
    '合同既约定定金又约定违约金：一方违约时只能选用其中一种，不能同时要求（民法典第五百八十八条）。',
    '写明违约时适用定金还是违约金。',
  )()
  return [{ sentence, clause: 'penalty', finding }]
}

const contradiction = ({ about, amounts: [one, other] }: Contradiction): Finding =>
  about === 'amount'
    ? both('red', `大写是 ${one}，小写是 ${other}，以哪个为准容易争执。`, '核对后改成同一个金额。')()
    : both('red', `各期付款合计 ${one}，与约定的 ${other} 不一致。`, '核对各期的金额或者比例，使合计等于合同金额。')()

/** One contract has few; each is looked for in the whole of it. */
const mostContradictions = 20

function contradictions({ clauses, sentences }: ReadContract): WholeFinding[] {
  const found = contradictionsIn(clauses.map(({ text }) => text).join('\n')).slice(0, mostContradictions)
  return found.flatMap((one) => {
    const sentence = sentences.find(({ written }) => written.includes(one.words[0] ?? ''))
    return sentence ? [{ sentence, clause: 'payment_terms', finding: contradiction(one) }] : []
  })
}

export const findingsInWhole = (contract: ReadContract): WholeFinding[] => [
  ...depositAndPenalty(contract),
  ...contradictions(contract),
]
