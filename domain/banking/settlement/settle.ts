import { addDays, type Day } from '../../dates.ts'
import { groupBy, placeOfFirst } from '../../groups.ts'
import { absolute, type Cents, notBelowZero, smaller, sumOf } from '../../money.ts'

/** What payments need to know of an invoice. */
export interface Invoice {
  id: string
  /** The customer or supplier, by its plain name. */
  party: string
  day: Day
  /** Below zero for a red one. */
  total: Cents
  /** Of a red one: the invoice that it takes back, if that stands in the register. */
  reverses: string | null
}

/** A posted voucher that books invoices. */
export interface InvoiceVoucher {
  id: string
  day: Day
  invoiceIds: readonly string[]
  /** What it moves in the direction that pays them: in cash, and on bank accounts. */
  cash: Cents
  bank: Cents
}

export interface PaymentLine {
  id: string
  party: string
  day: Day
  amount: Cents
  voucherId: string | null
}

interface ConfirmedPayment {
  invoiceId: string
  lineId: string
  amount: Cents
}

export interface Dealings<Of extends Invoice = Invoice> {
  /** The oldest first. */
  invoices: readonly Of[]
  vouchers: readonly InvoiceVoucher[]
  lines: readonly PaymentLine[]
  confirmed: readonly ConfirmedPayment[]
  /** What went the other way, by the party's plain name. */
  sentBack: ReadonlyMap<string, Cents>
}

export interface Settled<Of extends Invoice = Invoice> {
  invoice: Of
  /** What red invoices have left of its total. */
  owed: Cents
  /** Never more than is owed. */
  paid: Cents
}

/** How many days a bank may need for what a voucher books. */
const bankDays = 5

/** Pays as much as is still open, the oldest first, and answers with what that took. */
function pay(debts: Iterable<Settled>, money: Cents): Cents {
  let left = notBelowZero(money)
  for (const debt of debts) {
    if (left === 0n) break
    const taken = smaller(left, debt.owed - debt.paid)
    debt.paid += taken
    left -= taken
  }
  return notBelowZero(money) - left
}

/** A red invoice takes back the one that it names, else the oldest of the same party. */
function debtsOf<Of extends Invoice>(invoices: readonly Of[]): Map<string, Settled<Of>> {
  const debts = new Map(
    invoices.map((invoice) => [invoice.id, { invoice, owed: notBelowZero(invoice.total), paid: 0n }]),
  )
  const byParty = groupBy(debts.values(), ({ invoice }) => invoice.party)
  for (const { total, reverses, party } of invoices) {
    let credit = notBelowZero(-total)
    const named = reverses ? debts.get(reverses) : undefined
    for (const debt of named ? [named] : (byParty.get(party) ?? [])) {
      if (credit === 0n) break
      const taken = smaller(credit, debt.owed)
      debt.owed -= taken
      credit -= taken
    }
  }
  return debts
}

/**
 * What is known to pay each invoice: confirmed pairs first, then the vouchers that book it together with its payment.
 * `left` is what these leave of each line.
 */
export function settleByRecords<Of extends Invoice>({
  invoices,
  vouchers,
  lines,
  confirmed,
}: Omit<Dealings<Of>, 'sentBack'>): { settled: Settled<Of>[]; left: ReadonlyMap<string, Cents> } {
  const debts = debtsOf(invoices)
  const left = new Map(lines.map(({ id, amount }) => [id, amount]))
  const take = (lineId: string, amount: Cents) => left.set(lineId, (left.get(lineId) ?? 0n) - amount)

  for (const { invoiceId, lineId, amount } of confirmed) {
    const debt = debts.get(invoiceId)
    if (debt) take(lineId, pay([debt], smaller(amount, left.get(lineId) ?? 0n)))
  }

  const linesOf = voucherLines(lines, left)
  for (const voucher of vouchers) {
    const booked = voucher.invoiceIds.flatMap((id) => debts.get(id) ?? [])
    const own = linesOf(voucher, new Set(booked.map(({ invoice }) => invoice.party)))
    const confirmedBefore = sumOf(own.map(({ id, amount }) => amount - (left.get(id) ?? 0n)))
    let spent = pay(booked, voucher.cash + voucher.bank - confirmedBefore)
    for (const { id } of own) {
      const taken = smaller(spent, left.get(id) ?? 0n)
      take(id, taken)
      spent -= taken
    }
  }
  return { settled: [...debts.values()], left }
}

/**
 * The lines that a voucher books. Until somebody has matched it, that is the line of the same amount and party on a day
 * near it: the money must not count once through the voucher and once more through the line.
 */
function voucherLines(lines: readonly PaymentLine[], left: ReadonlyMap<string, Cents>) {
  const matched = groupBy(lines, ({ voucherId }) => voucherId)
  const byDay = (matched.get(null) ?? []).toSorted(
    (one, other) => Number(one.day > other.day) - Number(one.day < other.day),
  )
  const waiting = groupBy(byDay, ({ party, amount }) => `${amount} ${party}`)
  return ({ id, day, bank }: InvoiceVoucher, parties: ReadonlySet<string>): PaymentLine[] => {
    const own = matched.get(id)
    if (own || bank <= 0n) return own ?? []
    const [from, to] = [addDays(day, -bankDays), addDays(day, bankDays)]
    for (const party of parties) {
      const alike = waiting.get(`${bank} ${party}`) ?? []
      let place = placeOfFirst(alike, (line) => line.day < from)
      for (let line = alike[place]; line && line.day <= to; line = alike[++place]) {
        if (left.get(line.id) === line.amount) return alike.splice(place, 1)
      }
    }
    return []
  }
}

/**
 * What is paid on each invoice. What no record ties to one pays the party's invoices, the oldest first, whenever it
 * came. After a red invoice, money that went back to the party has paid nothing.
 */
export function settle<Of extends Invoice>(dealings: Dealings<Of>): Settled<Of>[] {
  const { settled, left } = settleByRecords(dealings)
  const money = new Map<string, Cents>()
  for (const { id, party } of dealings.lines) {
    if (party) money.set(party, (money.get(party) ?? 0n) + (left.get(id) ?? 0n))
  }
  for (const [party, debts] of groupBy(settled, ({ invoice }) => invoice.party)) {
    const takenBack = sumOf(debts.map(({ invoice }) => absolute(smaller(invoice.total, 0n))))
    pay(debts, (money.get(party) ?? 0n) - smaller(takenBack, dealings.sentBack.get(party) ?? 0n))
  }
  return settled
}
