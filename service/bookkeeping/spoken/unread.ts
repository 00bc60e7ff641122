/*
 * Collects the figures, days and accounts of a sentence that its vouchers leave out, so that they
 * can be shown to the person. Amounts and days that were understood are removed first, and
 * patterns then search what remains. For accounts and means of payment it books the words on trial
 * with linesFor and compares the accounts that come out.
 */
import { plays } from '#domain/bookkeeping/chart-roles.ts'
import type { Day } from '#domain/dates.ts'
import { inFigures } from '#domain/numerals.ts'
import { currencies, daysIn, impossibleDaysIn, withoutDays } from '../../agent/index.ts'
import { linesFor, meansOfPayment } from './spoken-accounts.ts'
import { amountsIn, clausesOf, otherFigures, paymentsIn, withoutAmounts } from './spoken-vouchers.ts'

/** What stands in a sentence about payments and went into no voucher. Nobody shall think that it did. */
export interface Unread {
  figures: string[]
  days: string[]
  accounts: string[]
}

/**
 * Finds “3k” or “100多元”. A digit after a letter, as in A4, doesn't count, nor does one that runs
 * on into another word, as in “3号楼”.
 */
const strangeFigure = new RegExp(
  String.raw`${currencies}?\s?(?<![A-Za-z\d.])\d[\d,.]*\s?(?:[%折]|[多几余来][^\s,。;]*|[百千万亿kw]+|${currencies}|(?:元|块|圆)[^\s,。;]*)?(?=$|[\s,。;、)])`,
  'gi',
)
const vagueDays =
  /明[天日年]|后天|下个?(?:周|月|星期|礼拜)[一二三四五六日天]?|[月年]初|[上中下]旬|[前过][几些][天日]|改天/g
/** What was paid may be next month's; the paying itself isn't. */
const yetToPay = /(?:明[天日年]|后天|下个?(?:周|月|星期|礼拜)[一二三四五六日天]?)(?:再|才|会|要)?(?:支付|付|给|交|转)/g
const accountNamed = /(?:计入|记入|记到|列入)[^,。;、]+|[^,。;、]*科目[^,。;、]*/g

/**
 * Trims spaces and commas, then drops empty and repeated stretches.
 */
const tidy = (stretches: readonly string[]): string[] => [
  ...new Set(stretches.map((stretch) => stretch.replace(/^[\s,]+|[\s,]+$/g, '')).filter(Boolean)),
]

export function unreadIn(text: string, today: Day): Unread {
  // With a single amount, only words about tax make the figures beside it strange.
  const beside = amountsIn(text).length > 1 ? otherFigures : /不含税|税率/
  const clauses = clausesOf(text)
  const strange = clauses.filter((clause) => beside.test(clause) && /\d/.test(inFigures(clause)))
  // Clauses reported whole are taken out here, or their figures would be reported twice.
  const others = clauses.filter((clause) => !strange.includes(clause)).join(',')
  const left = withoutDays(withoutAmounts(others)).match(strangeFigure) ?? []
  const paid = paymentsIn(text).payments
  // Two different days in one payment leave its voucher undated, so both are reported; the same
  // day said twice is no conflict.
  const several = paid.flatMap((payment) => {
    const days = daysIn(payment, today)
    return new Set(days.map(({ start }) => start)).size > 1 ? days.map((day) => day.text) : []
  })
  // Once a day is known, “下个月房租” only tells what was paid, but “下个月付” is still reported.
  const isDated = daysIn(text, today).length > 0
  return {
    figures: tidy([...strange, ...left]),
    days: tidy([...several, ...impossibleDaysIn(text, today), ...(text.match(isDated ? yetToPay : vagueDays) ?? [])]),
    accounts: tidy([
      ...(text.match(accountNamed) ?? []).filter((stretch) => !isBookedSo(text, stretch)),
      ...(paid.length === 1 ? [text] : paid).flatMap(severalMeans),
    ]),
  }
}

/** Half in cash and half by bank: nobody has said how much of each. */
function severalMeans(payment: string): string[] {
  // The amount is a dummy, as only the accounts matter.
  const [debit, credit] = linesFor(payment, '1')
  const means = [...payment.matchAll(new RegExp(meansOfPayment, 'g'))].map(([found]) => found)
  const isMixed = means.some((one) => one === '现金') && means.some((one) => one !== '现金')
  // “现金存入银行” names both means rightly, since money moves between the two.
  const isTransfer = [debit, credit].every((line) => line && plays({ code: line.accountCode }, 'cash', 'bank'))
  return isMixed && !isTransfer ? [means.join('、')] : []
}

/** "打车费 30 元，计入差旅费" says what is done anyway. */
function isBookedSo(text: string, stretch: string): boolean {
  const [[told], [wanted]] = [text.replace(stretch, ''), stretch].map((part) => linesFor(part, '1')) as [
    ReturnType<typeof linesFor>,
    ReturnType<typeof linesFor>,
  ]
  // If the rest of the text books nothing, there is nothing to agree with, and the stretch counts
  // as unread.
  return told !== undefined && told.accountCode === wanted?.accountCode && told.accountName === wanted.accountName
}
