/*
 * Turns a typed request for a new claim into its input by fixed patterns. Items come from the
 * attached invoices or, if there are none, from the clauses of the sentence. The answer takes one
 * of three forms: undefined if no claim is wanted, a text that asks for what is lacking, or the
 * input with title and items.
 */
import { newClaim } from '#domain/expenses/claim.ts'
import { beginningOf } from '#domain/text.ts'
import { dayIn, type Heard, isQuery, type Said } from '../agent/index.ts'
import { amountsIn, clausesOf, withoutAmounts } from '../bookkeeping/index.ts'
import { receiptOf } from '../file-formats/index.ts'
import { usualNameFor, usualNames } from './categories.ts'

/**
 * What couldn't be read stays undefined, and claimAsked turns such gaps into its question.
 */
interface Bought {
  expense_date: string | undefined
  amount: string | undefined
  description: string
  category: string | undefined
  invoice_number?: string
}

/** What was bought, without the request around it and the “的” that a day leaves behind. */
const wordsIn = (clause: string): string =>
  withoutAmounts(clause)
    .replace(/[无没]有?附件/g, ' ')
    .replace(/(^|\s)(?:请|帮我)?我?[要想]?报销(?=[\s\p{L}])/u, ' ')
    .replace(/(^|\s)的/g, ' ')
    .replace(/^[\s:]+|[\s:]+$/g, '')
    .replace(/\s+/g, ' ')

/** Of several clauses with an amount, each is an expense; a day that stands alone holds for all. */
function boughtIn(said: string, today: string): { items: Bought[]; unread: string[] } {
  const clauses = clausesOf(said)
  const isPriced = (clause: string) => amountsIn(clause).length > 0
  const priced = clauses.filter(isPriced)
  // With at most one priced clause all are joined into one expense, so a day or a purpose may
  // stand in a clause of its own. Two priced clauses give two items.
  const items = (priced.length > 1 ? priced : [clauses.join(' ')]).map((clause): Bought => {
    const [amount, ...others] = amountsIn(clause)
    // “12月5日打车 35 元” comes down to “打车”.
    const description = wordsIn(clause)
    // The clause's own day goes before one found anywhere in the text. Several amounts in one
    // clause are ambiguous, so none is taken and the person is asked.
    return {
      expense_date: dayIn(clause, today) ?? dayIn(said, today),
      amount: others.length > 0 ? undefined : amount,
      description,
      category: usualNameFor(description),
    }
  })
  // Unpriced clauses are left over only when they weren't joined into the single expense.
  const unread = priced.length > 1 ? clauses.filter((clause) => !isPriced(clause)).map(wordsIn) : []
  return { items, unread: unread.filter(Boolean) }
}

const boughtBy = (invoices: Said['invoices'], said: string): Bought[] =>
  invoices.map(receiptOf).map(({ expense_date, total_amount: amount, description, invoice_number }) => {
    // The invoice's own description goes first; the sentence helps out where that fits no
    // category.
    const category = usualNameFor(description) ?? usualNameFor(said)
    return { expense_date, amount, description, category, invoice_number }
  })

/** What somebody says of a new claim, by rules. What is missing is asked for. */
export function claimAsked({ sentence, matter, invoices, facts: { today } }: Said): Heard | string | undefined {
  if (!newClaim.test(matter) || isQuery(sentence.text)) return undefined
  // The second argument replaces the pattern's own flags, so that every mention is removed and not
  // just the first.
  const said = matter.replace(new RegExp(newClaim, 'g'), ' ')
  const { items, unread } =
    invoices.length > 0 ? { items: boughtBy(invoices, said), unread: [] } : boughtIn(said, today)
  sentence.takeAllBut(unread)
  const lacking = [
    items.some(({ expense_date: day }) => !day) && '费用日期',
    items.some(({ amount }) => !amount) && '每项费用的一个明确金额',
    items.some(({ category }) => !category) && `费用类别（${usualNames.join('、')}）`,
  ].filter(Boolean)
  if (lacking.length > 0) return `请补充：${lacking.join('、')}。也可以在“费控报销”页面填写报销单。`
  // Equal descriptions appear once, and an item without one lends its category, which is certain
  // to be there by now.
  const title = [...new Set(items.map(({ description, category }) => description || category))].join('、')
  return { input: { title: beginningOf(title, 200), items } }
}
