/*
 * Describes the two questions that can be asked of accounts kept apart by partner, department or
 * project: the lines of one account, and its sums for each auxiliary. A fixed list of presets says
 * which accounts can be asked about; the type of their codes and the check on the request are both
 * derived from it. The two endpoints share the fields for account and dimension, and only the
 * ledger can also be narrowed to one auxiliary.
 */
import { z } from 'zod'
import { AccountCodes } from '../bookkeeping/chart-roles.ts'
import { ChosenId } from '../bookkeeping/inputs.ts'
import { type Dimension, Dimensions } from '../dimensions/api.ts'
import { endpoint, reply } from '../endpoint.ts'
import { procedureDays } from '../inputs.ts'
import { valuesOf } from '../options.ts'
import { mayReadBooks } from '../permissions.ts'
import type { Answer } from './statements/api.ts'

/**
 * The tuple type asks for at least one dimension, so a preset with an empty list doesn't compile.
 */
export interface AuxiliaryAccountPreset {
  code: string
  name: string
  /** The dimensions by which the account is told apart. */
  types: readonly [Dimension, ...Dimension[]]
}

/**
 * Checked against the interface without being widened to it, so that the codes can be read off as
 * a type below.
 */
export const auxiliaryAccountPresets = [
  { code: AccountCodes.receivables, name: '应收账款', types: ['partner'] },
  { code: AccountCodes.otherReceivables, name: '其他应收款', types: ['department', 'partner'] },
  { code: AccountCodes.payables, name: '应付账款', types: ['partner'] },
  { code: AccountCodes.otherPayables, name: '其他应付款', types: ['department', 'partner'] },
  { code: AccountCodes.administrativeExpenses, name: '管理费用', types: ['department', 'project'] },
  { code: AccountCodes.sellingExpenses, name: '销售费用', types: ['department', 'project'] },
  { code: AccountCodes.revenue, name: '主营业务收入', types: ['department', 'project'] },
  { code: AccountCodes.costOfSales, name: '主营业务成本', types: ['department', 'project'] },
] as const satisfies readonly AuxiliaryAccountPreset[]
export type AuxiliaryAccount = (typeof auxiliaryAccountPresets)[number]['code']

export interface AuxiliaryLine {
  /** The voucher's. */
  id: string
  date: string
  entry_number: string
  description: string
  debit_amount: string
  credit_amount: string
  /** The net of this line and those before it, positive on the account's own side. */
  net_amount: string
}

/**
 * Amounts are strings here and in the sums below, so they need converting before any arithmetic.
 */
export type AuxiliaryLedgerResult = Answer<{
  account: { code: string; name: string }
  /** The first lines of the range; the summary counts all of them. */
  data: AuxiliaryLine[]
  summary: { total_debit: string; total_credit: string; count: number }
}>

export interface AuxiliarySum {
  /** Null for the lines that name none. */
  auxiliary_id: string | null
  auxiliary_name: string
  total_debit: string
  total_credit: string
  total_net: string
  transaction_count: number
}

export type AuxiliarySummaryResult = Answer<{ items: AuxiliarySum[] }>

/**
 * Spread into the ledger's body and used as it is for the summary, so a change here alters both
 * requests.
 */
const asked = {
  p_account_code: z.enum(
    auxiliaryAccountPresets.map(({ code }) => code),
    '请从列表中选择科目',
  ),
  p_auxiliary_type: z.enum(valuesOf(Dimensions), '请选择辅助核算类型'),
}

export const mostAuxiliaryLines = 2000

/**
 * The ledger accepts a missing or null auxiliary id; the summary has no such field, since its
 * answer already has an item for each auxiliary.
 */
export const auxiliaryApi = {
  ledger: endpoint('POST /api/rpc/get_auxiliary_ledger', mayReadBooks, {
    isLogged: false,
    body: procedureDays({ ...asked, p_auxiliary_id: ChosenId.nullish() }),
    mostRows: mostAuxiliaryLines,
    reply: reply<AuxiliaryLedgerResult>(),
  }),
  summary: endpoint('POST /api/rpc/get_auxiliary_summary', mayReadBooks, {
    isLogged: false,
    body: procedureDays(asked),
    mostRows: 10_001,
    reply: reply<AuxiliarySummaryResult>(),
  }),
}
