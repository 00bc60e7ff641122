import { z } from 'zod'
import { AccountCodes } from '#domain/bookkeeping/chart-roles.ts'
import { absolute, type Cents, formatAmount, sumOf, toDecimal } from '#domain/money.ts'
import { mayReadBooks } from '#domain/permissions.ts'
import { plainName } from '#domain/text.ts'
import { tool } from '../agent/index.ts'
import { bookCurrencyOf } from '../core/companies/book-currency.ts'
import { companyDay } from '../core/companies/company-day.ts'
import type { Db } from '../core/database/database.ts'
import { contains } from '../core/database/matching.ts'
import { partners, plainName as plainNameOf } from '../dimensions/tables.ts'
import { sumsByCounterparty } from './counterparties.ts'

const sides = {
  receivable: { code: AccountCodes.receivables, name: '应收账款', owed: '应收', beyond: '多收', sign: 1n },
  payable: { code: AccountCodes.payables, name: '应付账款', owed: '应付', beyond: '多付', sign: -1n },
} as const

const shown = 20

/** Before whom the word stands tells who owes: "某某欠我们", "欠某某". */
const isOwnDebt = /供应商|(?:^|[\s,。]|我们?|咱们?|公司|还|总?共)欠(?!我|咱|公司|款)/

const isPartner = async (db: Db, name: string): Promise<boolean> =>
  (await db.$count(partners, contains(plainNameOf(partners.name), plainName(name)))) > 0

export const queryDebts = tool({
  name: 'ledger.query_debts',
  title: '查询往来欠款',
  description: '按客户查询应收账款，或按供应商查询应付账款今天的余额，含期初余额；给 partner 时只查名称相符的',
  permission: mayReadBooks,
  isBasic: true,
  risk: 'read',
  input: z.object({ side: z.enum(['receivable', 'payable']), partner: z.string().trim().max(100).optional() }),
  asked: ({ sentence }) => {
    const side = isOwnDebt.test(sentence.text) ? 'payable' : 'receivable'
    if (!sentence.has(/欠(?:着|了)?(?:款|账|钱)?|(?<=客户.*)(?:没|未)付款?/)) return undefined
    sentence.has(/谁|客户|供应商/)
    sentence.has(/钱/)
    const partner = sentence.name()
    return { input: { side, ...(partner && { partner }) } }
  },
  read: async ({ db, now, input: { side, partner = '' } }) => {
    const { code, name: account, owed, beyond, sign } = sides[side]
    const currency = await bookCurrencyOf(db)
    const amountOf = (balance: Cents) =>
      `${balance < 0n ? beyond : owed} ${formatAmount(toDecimal(absolute(balance)), currency)}`
    const known = (await sumsByCounterparty(db, code, await companyDay(db, now))).filter(({ name }) =>
      plainName(name).includes(plainName(partner)),
    )
    if (known.length === 0 && partner && !(await isPartner(db, partner))) {
      return { data: { debts: [] }, text: `没有找到名为“${partner}”的往来单位，请核对名称。` }
    }
    const debts = known
      .map(({ name, debit, credit }) => ({ name, balance: sign * (debit - credit) }))
      .filter(({ balance }) => balance !== 0n)
    if (debts.length === 0) {
      return { data: { debts: [] }, text: `${partner ? `“${partner}”` : ''}没有未结清的${account}。` }
    }
    const lines = debts.slice(0, shown).map(({ name, balance }) => `- ${name}：${amountOf(balance)}`)
    const total = `共 ${debts.length} 家，合计${amountOf(sumOf(debts.map(({ balance }) => balance)))}。`
    const data = debts.slice(0, shown).map(({ name, balance }) => ({ name, balance: toDecimal(balance) }))
    return { data: { debts: data }, text: [...lines, ...(debts.length > 1 ? ['', total] : [])].join('\n') }
  },
})
