/*
 * Judges a contract by fixed rules, without a model. The rules for its type are tried at each
 * sentence, and a finding becomes a risk as seen from the reader's side. Findings of one kind in
 * one sentence are joined, and clauses without any are added as green. The result is sorted, what
 * the contract lacks is listed, and a summary counts both and answers the reader's focus. The
 * review by model shares the sorting and the shape of the findings.
 */
import { groupBy } from '#domain/groups.ts'
import {
  type ReviewClauseType,
  type ReviewContractType,
  ReviewContractTypeLabels,
  ReviewPerspectiveLabels,
  type RiskLevel,
} from '#domain/legal/review/catalogues.ts'
import type { ContractReview, RiskItem } from '#domain/legal/review/records.ts'
import { formatAmount } from '#domain/money.ts'
import { beginningOf } from '#domain/text.ts'
import { type Side, sideNames } from '../../reading/roles.ts'
import type { ReadContract, Sentence } from '../reading/contract.ts'
import { clauseTypesIn } from '../reading/signs.ts'
import { dutyRules, exitRules } from '../rules/duties.ts'
import { generalRules } from '../rules/general.ts'
import { laborRules } from '../rules/labor.ts'
import { paymentRules } from '../rules/payments.ts'
import { penaltyRules } from '../rules/penalties.ts'
import { type Finding, type Rule, usualLimits } from '../rules/rule.ts'
import { disputeRules, specialRules } from '../rules/special.ts'
import { findingsInWhole } from '../rules/whole.ts'
import { lacksIn, suggestionFor } from './lacks.ts'
import { playbookOf } from './playbooks.ts'
import { viewerOf, type Wish } from './wish.ts'

export type Findings = Pick<
  ContractReview,
  'contract_type' | 'summary' | 'risk_items' | 'missing_clauses' | 'suggestions' | 'ai_confidence'
>

/**
 * For every type but labour contracts; rulesFor then leaves out those whose types or except don't
 * fit.
 */
const businessRules = [...paymentRules, ...penaltyRules, ...dutyRules, ...exitRules, ...disputeRules, ...specialRules]

/** What is fair between companies isn't what the law wants for employees. */
const rulesFor = (type: ReviewContractType): Rule[] =>
  [...(type === 'labor' ? laborRules : businessRules), ...generalRules].filter(
    ({ types, except }) => (!types || types.includes(type)) && !except?.includes(type),
  )

/**
 * Lower is worse, so an ascending sort puts red first.
 */
const order: Record<RiskLevel, number> = { red: 0, yellow: 1, green: 2 }
const longestQuote = 600

function itemOf(
  sentence: Sentence,
  clause_type: ReviewClauseType,
  finding: Finding,
  viewer: Side | undefined,
): RiskItem {
  const { against, level, reason, suggestion } = finding
  // What harms only the other side is green for this reader: a red finding against 乙方 is shown to
  // 甲方 as green, marked as a disadvantage of 乙方 and without a suggestion. If the reader has no
  // side, the level stays and the reason names whom it harms.
  const isHarmless = viewer !== undefined && against !== 'both' && against !== viewer
  const place = sentence.clause.place
  return {
    clause_type,
    level: isHarmless ? 'green' : level,
    content: beginningOf(sentence.written, longestQuote),
    reason: against !== 'both' && against !== viewer ? `对${sideNames[against]}不利：${reason}` : reason,
    // Nobody is advised against themselves.
    suggestion: isHarmless ? '' : suggestion,
    ...(place && { place }),
  }
}

/** What is wrong with the same words in the same way is told together, under the worst level. */
function joined(alike: readonly RiskItem[]): RiskItem[] {
  // Once something harmful is found the green items are left out; if all are green, the first one
  // stands for them.
  const harmful = alike.filter(({ level }) => level !== 'green')
  const [worst, ...others] = harmful.sort((one, other) => order[one.level] - order[other.level])
  if (!worst) return alike.slice(0, 1)
  // The words that name the harmed side are taken off each reason and put in front once: “对乙方不利：A”
  // and “对乙方不利：B” become “对乙方不利：AB”. The sets keep equal reasons and suggestions from being
  // repeated.
  const [whom = ''] = /^对[甲乙]方不利：/.exec(worst.reason) ?? []
  const all = [worst, ...others]
  const reasons = new Set(all.map(({ reason }) => reason.replace(whom, '')))
  const suggestions = new Set(all.map(({ suggestion }) => suggestion))
  return [{ ...worst, reason: whom + [...reasons].join(''), suggestion: [...suggestions].join('') }]
}

/** Each rule at each sentence. */
export const risksIn = (contract: ReadContract, { perspective, playbookId }: Wish): RiskItem[] => {
  // A playbook replaces single limits; those it doesn't name stay as usual.
  const limits = { ...usualLimits, ...playbookOf(playbookId)?.limits }
  const viewer = viewerOf(perspective)
  const rules = rulesFor(contract.type)
  // Looked up below by the sentence object itself, so these findings must carry the sentences of
  // this contract and not copies.
  const ofWhole = groupBy(findingsInWhole(contract), ({ sentence }) => sentence)
  return contract.sentences.flatMap((sentence) => {
    const { plain } = sentence
    const found = rules.flatMap(({ clause, sign, judge }) => {
      // A sign must not have the g or y flag: exec would then go on from its last match and skip
      // the beginning of the next sentence.
      const match = sign.exec(plain)
      // A match only raises the question. The judge sees the numbers and the rest of the contract,
      // and may find nothing wrong.
      const finding = match && judge({ found: match, plain, sentence, contract, limits })
      return finding ? [{ clause, finding }] : []
    })
    const items = [...found, ...(ofWhole.get(sentence) ?? [])].map(({ clause, finding }) =>
      itemOf(sentence, clause, finding, viewer),
    )
    return [...groupBy(items, ({ clause_type }) => clause_type).values()].flatMap(joined)
  })
}

/** A clause without any finding is told of too, by its first words. */
function harmlessIn(contract: ReadContract, risks: readonly RiskItem[]): RiskItem[] {
  // Known by place, or by kind where there is no place. A risk in 第五条 thus keeps 第五条 from being
  // called harmless as well.
  const told = new Set(risks.map(({ place, clause_type }) => place ?? clause_type))
  const sentencesOf = groupBy(contract.sentences, ({ clause }) => clause.text)
  return contract.clauses.flatMap(({ place, type, text }) => {
    if (type === 'other' || told.has(place ?? type)) return []
    // Clauses that share a place, or a kind without a place, are told of once.
    told.add(place ?? type)
    const first = sentencesOf.get(text)?.[0]?.written
    // From the first sentence to the end of its line, so what stands before that sentence in the
    // clause is left out.
    const words = first && text.slice(text.indexOf(first)).split('\n')[0]
    if (!words) return []
    return [
      {
        clause_type: type,
        level: 'green',
        content: beginningOf(words, longestQuote),
        reason: '',
        suggestion: '',
        ...(place && { place }),
      },
    ]
  })
}

/** More than anybody reads. */
const mostItems = 300

/** The worst first, and of these what somebody asked about. */
export function sorted(items: readonly RiskItem[], focus: string | null | undefined): RiskItem[] {
  const wanted = new Set(clauseTypesIn(focus ?? ''))
  // Doubling leaves room for the focus between two levels: red is -1 or 0, yellow 1 or 2, green 3
  // or 4. What was asked about comes first within its level but never passes a worse one.
  const rank = ({ clause_type, level }: RiskItem) => order[level] * 2 - (wanted.has(clause_type) ? 1 : 0)
  // Sorted as a copy and cut afterwards, so the mildest items are the ones that drop out.
  return [...items].sort((one, other) => rank(one) - rank(other)).slice(0, mostItems)
}

/**
 * Words of asking, not of the contract. They become blanks and thus also part the terms around
 * them.
 */
const fillers = /重点|特别|关注|注意|检查|是否|有没有|合理|条款|请/g

/** Where the contract speaks of what somebody asked about: "“押金”见第四条". */
function answerTo(focus: string | null | undefined, { clauses }: ReadContract): string {
  // “重点关注押金和违约金” gives 押金 and 违约金. Empty pieces and single characters are dropped, and at most
  // five terms are answered.
  const terms = (focus ?? '').replace(fillers, ' ').split(/[\s\p{P}和与及或]+/u)
  const told = terms
    .filter(({ length }) => length > 1)
    .slice(0, 5)
    .map((term) => {
      const types = clauseTypesIn(term)
      // The literal term comes first; the kind of clause is asked only where no clause contains
      // it.
      const named = clauses.filter(({ text }) => text.includes(term))
      const about = named.length > 0 ? named : clauses.filter(({ type }) => types.includes(type))
      const places = [...new Set(about.flatMap(({ place }) => place ?? []))]
      if (about.length === 0) return `没有找到“${term}”`
      return places.length > 0 ? `“${term}”见${places.slice(0, 5).join('、')}` : `合同提到了“${term}”`
    })
  return told.length > 0 ? `\n您关注的内容：${told.join('；')}。` : ''
}

function overviewOf({ type, parties, total }: ReadContract): string {
  const { party_a: one, party_b: other } = parties
  // A party that wasn't found, or an amount that is absent or zero, is left out of the sentence.
  const facts = [
    one && `甲方${one.name}`,
    other && `乙方${other.name}`,
    total.cents && `合同金额 ${formatAmount(total.cents, total.currency)}`,
  ].filter(Boolean)
  return [ReviewContractTypeLabels[type], ...facts].join('，')
}

export function reviewByRules(contract: ReadContract, wish: Wish): Findings {
  const risks = risksIn(contract, wish)
  // The harmless clauses need the risks first, to know which places are already told of.
  const risk_items = sorted([...risks, ...harmlessIn(contract, risks)], wish.focus)
  const lacks = lacksIn(contract, wish)
  // Counts the items that are left after the cut in sorted, so the summary agrees with the list
  // shown.
  const count = (wanted: RiskLevel) => risk_items.filter(({ level }) => level === wanted).length
  const lack = lacks.length > 0 ? `，缺少 ${lacks.length} 项条款` : ''
  const outcome = `${ReviewPerspectiveLabels[wish.perspective]}：${count('red')} 项高风险、${count('yellow')} 项需要注意${lack}。`
  return {
    contract_type: contract.type,
    summary: `${overviewOf(contract)}。${outcome}${answerTo(wish.focus, contract)}`,
    risk_items,
    missing_clauses: lacks.map(({ clause_type, importance, reason }) => ({ clause_type, importance, reason })),
    suggestions: lacks.map(suggestionFor),
  }
}
