/*
 * Works out how a contract's price is paid: a list of dated payments that adds up to the price, or
 * an empty list with the sentences left open. Instalments are read from the statements, and those
 * that count towards the price get their amounts from it. A repeating series is the second
 * candidate. The first candidate whose sum fits becomes the plan; if neither does, the instalments
 * are held against the price again to see whether they contradict it.
 */
import { absolute, type Cents, formatAmount, shareOf, sumOf, toDecimal } from '#domain/money.ts'
import { payingSide, type Side } from '../reading/roles.ts'
import { hasAmount, type Instalment, instalmentsIn } from './instalments.ts'
import { currencyIn, type Price } from './price.ts'
import { seriesIn } from './series.ts'
import type { Statement } from './statements.ts'
import type { Term } from './term.ts'

/**
 * One cent of difference is rounding: three payments of 33.33 make 99.99 and still fit 100.00.
 */
const isSame = (one: Cents, other: Cents): boolean => absolute(one - other) <= 1n
const known = (amounts: readonly (Cents | undefined)[]): Cents[] => amounts.flatMap((amount) => amount ?? [])

/** What each comes to, where price and the others tell it. */
function amountsOf(all: readonly Instalment[], price: Cents | undefined): (Cents | undefined)[] {
  const amounts: (Cents | undefined)[] = []
  for (const { cents, share, isUpTo } of all) {
    // A stated amount goes before a share. Shares are percentages, so 30 is handed on as "0.3".
    const part = cents ?? (price && share ? shareOf(price, String(share / 100)) : undefined)
    // A cumulative share has what came before taken off: 30%, then up to 80%, of 1,000.00 gives
    // 300.00 and 800.00 − 300.00 = 500.00. If an earlier amount is unknown, this one stays unknown
    // too.
    const before = isUpTo ? [...amounts] : []
    const isKnown = part !== undefined && !before.includes(undefined)
    amounts.push(isKnown ? part - sumOf(known(before)) : undefined)
  }
  const left = amounts.indexOf(undefined)
  // The rest can be filled in just where it is the sole gap. With no gap, left is -1 and all[-1]
  // is undefined, so nothing happens.
  if (price && all[left]?.isRest && amounts.lastIndexOf(undefined) === left) {
    const remainder = price - sumOf(known(amounts))
    if (remainder > 0n) amounts[left] = remainder
  }
  return amounts
}

/** Instalments that come to something else than the price, both as people write them. */
export interface PlanContradiction {
  words: string[]
  amounts: [sum: string, price: string]
}

function contradictionIn(all: readonly Instalment[], price: Price): PlanContradiction | undefined {
  // Without a price, shares are reckoned on 100.00, so that the cents read as percentages and must
  // come to 100.
  const isByShare = price.cents === undefined && !price.either && all.every(({ share }) => share !== undefined)
  const agreed = isByShare ? [100_00n] : (price.either ?? known([price.cents]))
  const amounts = amountsOf(isByShare ? all.map(({ cents: _, ...byShare }) => byShare) : all, agreed[0])
  if (all.length < 2 || agreed.length === 0 || amounts.includes(undefined)) return undefined
  const sum = sumOf(known(amounts))
  // Whether a deposit is one of the instalments or part of them, contracts rarely say.
  const held = sumOf(known(amounts.filter((_, place) => /定金|质保金|质量保证金/.test(all[place]?.label ?? ''))))
  // With a price of 100,000, payments of 30,000 and 70,000 plus a deposit of 5,000 come to
  // 105,000; taking the deposit off makes them fit.
  const fits = agreed.some((amount) => isSame(amount, sum) || isSame(amount, sum - held))
  if (fits || all.some(({ isUnclear }) => isUnclear)) return undefined
  const written = (amount: Cents) =>
    isByShare ? `${Number(toDecimal(amount))}%` : formatAmount(amount, price.currency)
  return { words: wordsOf(all), amounts: [written(sum), written(agreed[0] ?? 0n)] }
}

export type Payment = Instalment & Required<Pick<Instalment, 'cents' | 'day'>>

export interface Payments {
  /** All that make up the price, or none. */
  plan: Payment[]
  currency?: string
  /** Sentences on payments that stand in no plan. */
  open: string[]
  contradiction?: PlanContradiction
}

const wordsOf = (instalments: readonly Instalment[]): string[] => [...new Set(instalments.map(({ words }) => words))]

interface Agreed {
  price: Price
  roles: ReadonlyMap<string, Side>
  term?: Term
}

/** How a contract's price is paid. A plan is whole, or there is none and the contract's own words are left to people. */
export function paymentsOf(statements: readonly Statement[], { price, roles, term = {} }: Agreed): Payments {
  const lender = roles.get('出借人') ?? roles.get('出借方') ?? roles.get('贷款人')
  // What the lender pays out is the loan and not its price. An instalment without a named payer
  // still counts.
  const isOfPrice = ({ isBeside, payer }: Instalment) => !isBeside && (payer === undefined || payer !== lender)
  const found = statements.flatMap((statement) => instalmentsIn(statement, roles))
  const ofPrice = found.filter((instalment) => isOfPrice(instalment) && hasAmount(instalment))
  const usualPayer = payingSide(roles) ?? found.find(({ payer }) => payer)?.payer
  const amounts = amountsOf(ofPrice, price.cents)
  // Dropping an instalment without amount or day makes the sum fall short of a known price, so an
  // incomplete list fails isWhole. Places must match ofPrice, from which the amounts were made.
  const single = ofPrice.flatMap((instalment, place): Payment[] => {
    const [cents, { day, isUnclear, payer = usualPayer }] = [amounts[place], instalment]
    return cents && day && !isUnclear ? [{ ...instalment, cents, day, ...(payer && { payer }) }] : []
  })
  const series = seriesIn(statements, term)
  const repeated = series?.payments.map((payment) => ({
    ...payment,
    words: series.words,
    ...(usualPayer && { payer: usualPayer }),
  }))
  const agreed = price.either ?? known([price.cents])
  const currenciesOf = (plan: readonly Payment[]) =>
    new Set([price.currency, ...plan.map(({ words }) => currencyIn(words))].filter(Boolean))
  // With a price, the sum decides. Without one, any sentence on the price that has an amount or is
  // unclear must be in the plan.
  const isWhole = (plan: readonly Payment[]) => {
    if (currenciesOf(plan).size > 1) return false
    const sum = sumOf(plan.map(({ cents }) => cents))
    const isPlanned = ({ words }: Instalment) => plan.some((payment) => payment.words === words)
    return agreed.length > 0
      ? agreed.some((amount) => isSame(amount, sum))
      : found.every((one) => isPlanned(one) || !isOfPrice(one) || !(hasAmount(one) || one.isUnclear))
  }
  // The series counts just where the single payments don't fit, for instance twelve times 10,000
  // for a price of 120,000.
  const plan = [single, repeated ?? []].find(isWhole)
  const contradiction = plan ? undefined : contradictionIn(ofPrice, price)
  // Without a plan this set is empty, so the sentences found all stay open.
  const planned = new Set(plan?.map(({ words }) => words))
  const [currency] = currenciesOf(plan ?? [])
  return {
    plan: plan ?? [],
    ...(currency && { currency }),
    open: wordsOf(found).filter((words) => !planned.has(words)),
    ...(contradiction && { contradiction }),
  }
}
