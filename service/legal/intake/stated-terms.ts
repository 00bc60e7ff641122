/*
 * Sifts a model's answer by the text of the contract. `statedIn` first collects what the text
 * holds, as one string without spaces, a set of sums and a set of days; its checks then return a
 * value that is found there and undefined for one that isn't. What passes has the shape of facts
 * and can fill gaps that the rules left.
 */
import { isDay } from '#domain/dates.ts'
import { parseAmount, toDecimal } from '#domain/money.ts'
import { inOwnThread } from '../../core/own-thread.ts'
import { isPartyName, type Party } from '../reading/parties.ts'
import { plainSigns } from '../reading/plain-signs.ts'
import { dayIn, dayPattern, sumsIn } from '../terms/figures.ts'
import type { Answer } from './by-model.ts'
import type { Facts } from './facts.ts'

/**
 * Used on both the text and the answer, so that spaces, line breaks and the style of signs make no
 * difference.
 */
const bare = (text: string): string => plainSigns(text).replace(/\s/g, '')

/** What a model answers counts only where the contract says so itself. */
function statedIn(text: string) {
  const plain = plainSigns(text)
  const whole = bare(text)
  const sums = new Set(sumsIn(plain).sums.map(({ cents }) => cents))
  // Days are compared in one form: “2026年3月1日” in the text answers to `2026-03-01` from the model.
  const days = new Set([...plain.matchAll(new RegExp(dayPattern, 'g'))].map(([written]) => dayIn(written)))
  const words = (given: string | undefined) => (given && whole.includes(bare(given)) ? given : undefined)
  return {
    words,
    day: (given: string | undefined) => (given && isDay(given) && days.has(given) ? given : undefined),
    amount: (given: string | undefined) => {
      const cents = given === undefined ? undefined : parseAmount(given)
      // Compared in cents, so “3000” matches a written “3,000元”. An amount of zero is refused too.
      return cents && sums.has(cents) ? toDecimal(cents) : undefined
    },
    party: (given: Answer['a']): Party | undefined => {
      const name = words(given?.name)
      // Without a name that holds, the whole party goes, whatever else was given. The other
      // details are checked one by one.
      if (!name || !isPartyName(name)) return undefined
      const [creditCode, contact, phone] = [given?.creditCode, given?.contact, given?.phone].map(words)
      return { name, ...(creditCode && { creditCode }), ...(contact && { contact }), ...(phone && { phone }) }
    },
  }
}

const known = <Fields extends object>(fields: Fields) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Partial<Facts>

/** Of a model's answer, what the contract says itself. */
export const statedTerms = inOwnThread('stated terms', ({ answer, text }: { answer: Answer; text: string }) => {
  const stated = statedIn(text)
  // A payment needs both its amount and its day in the text. If one of three fails, the lengths
  // differ below and the plan is left out whole, not shortened to two.
  const payments = answer.payments.flatMap((payment) => {
    const [amount, day] = [stated.amount(payment.amount), stated.day(payment.day)]
    const { label, percentage, payer } = payment
    return amount && day ? [{ label, amount, day, ...(percentage && { percentage }), ...(payer && { payer }) }] : []
  })
  return known({
    title: stated.words(answer.title),
    number: stated.words(answer.number),
    type: answer.type,
    a: stated.party(answer.a),
    b: stated.party(answer.b),
    subject: answer.subject,
    amount: stated.amount(answer.amount),
    currency: answer.currency,
    signed: stated.day(answer.signed),
    start: stated.day(answer.start),
    end: stated.day(answer.end),
    renews: answer.renews,
    noticeDays: answer.noticeDays,
    ...(payments.length > 0 && payments.length === answer.payments.length && { payments }),
  })
})
