/*
 * Derives the demo company's totals from a few base amounts, so that cash, profit, balance sheet
 * and tax agree wherever they are shown. Money stays in bigint cents until a ratio is needed; the
 * helpers at the end then turn this month and last month into comparison texts.
 */
import { type Cents, formatAmount, shareOf, sumOf } from '#domain/money.ts'

/** One company in July 2026, as of the 28th. All that the demo shows of it is written from here. */
const accounts = [
  { name: '基本户 尾号 6021', balance: 912_380_50n },
  { name: '一般户 尾号 3378', balance: 328_040_00n },
]
/**
 * The last two digits are cents: 46_000_00n is 46,000.00.
 */
const merchantBalance = 46_000_00n
const bankBalance = sumOf(accounts.map(({ balance }) => balance))
const cash = bankBalance + merchantBalance

const revenue = 386_000_00n
const expenses = 241_250_00n
const lastMonth = { revenue: 356_000_00n, expenses: 236_300_00n }
const receivables = 418_600_00n
const payables = 296_480_00n
/**
 * Equity is later taken as assets less payables, so the balance sheet balances whatever the
 * inputs: 1,705,020.50 − 296,480.00 = 1,408,540.50.
 */
const assets = cash + receivables

const bankOpening = 1_201_530_00n
const merchantOpening = 45_000_00n
/**
 * Receipts are worked back from this: closing 1,240,420.50 − opening 1,201,530.00 + payments
 * 379,750.00 = 418,640.50.
 */
const bankPayments = 379_750_00n

const unmatched = { receipts: 3, payments: 1 }
const bankLines = 100
const unmatchedLines = unmatched.receipts + unmatched.payments

const saleNet = 50_000_00n
/**
 * 50,000.00 at 0.13 is 6,500.00, which makes the sale total 56,500.00.
 */
const saleTax = shareOf(saleNet, '0.13')
const inputTax = 31_450_00n

const staff = [
  { name: '演示员工甲', gross: 18_000_00n, tax: 1_300_00n },
  { name: '演示员工乙', gross: 12_000_00n, tax: 700_00n },
  { name: '演示员工丙', gross: 8_600_00n, tax: 108_00n },
]

export const mainFigures = {
  accounts: [...accounts, { name: '支付平台商户余额', balance: merchantBalance }],
  cash,
  revenue,
  expenses,
  profit: revenue - expenses,
  lastMonth: { ...lastMonth, profit: lastMonth.revenue - lastMonth.expenses, cash: bankOpening + merchantOpening },
  balanceSheet: { cash, receivables, assets, payables, equity: assets - payables },
  bank: {
    opening: bankOpening,
    balance: bankBalance,
    received: bankBalance - bankOpening + bankPayments,
    rent: 16_800_00n,
  },
  /** A sale that voucher, invoice and bank line all name. */
  sale: { customer: '演示客户甲', net: saleNet, tax: saleTax, total: saleNet + saleTax },
  vouchers: { posted: 92, awaitingReview: 1, drafts: 3 },
  bankLines,
  unmatched,
  unmatchedLines,
  matchRate: (bankLines - unmatchedLines) / bankLines,
  invoices: { output: 28, input: 19, toDeduct: 2, incomplete: 1 },
  tax: { estimate: shareOf(revenue, '0.13') - inputTax, filings: 3, dueThisWeek: 2, risks: 1, documents: 4 },
  contracts: { managed: 18, highRisk: 1, collectionDates: 3, letters: 1 },
  staff,
  payroll: { gross: sumOf(staff.map(({ gross }) => gross)), tax: sumOf(staff.map(({ tax }) => tax)) },
  claims: { total: 5, awaiting: 2, withoutAttachment: 2 },
  members: 5,
}

export const yuan = (amount: Cents): string => formatAmount(amount)

/**
 * Adds a plus for zero and above; a minus already comes from the number itself. A share of 0.084
 * becomes +8.4%.
 */
const signed = (share: number, unit: string) => `${share < 0 ? '' : '+'}${(share * 100).toFixed(1)}${unit}`

/**
 * A key added to lastMonth must also exist at the top level of mainFigures, or sinceLastMonth will
 * not compile.
 */
type Compared = keyof typeof mainFigures.lastMonth

/** "较上月 +8.4%" */
export const sinceLastMonth = (figure: Compared): string =>
  `较上月 ${signed(Number(mainFigures[figure]) / Number(mainFigures.lastMonth[figure]) - 1, '%')}`

/**
 * Converted to numbers first, because bigint division would cut 144,750 / 386,000 down to 0
 * instead of 0.375.
 */
const marginOf = (figures: { profit: Cents; revenue: Cents }) => Number(figures.profit) / Number(figures.revenue)

export const margin = `${(marginOf(mainFigures) * 100).toFixed(1)}%`
/**
 * A difference in percentage points, not a relative change: 37.5% against 33.6% gives +3.9.
 */
export const marginSinceLastMonth = `较上月 ${signed(marginOf(mainFigures) - marginOf(mainFigures.lastMonth), ' 个百分点')}`
