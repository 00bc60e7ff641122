/*
 * Holds the vocabulary for reading bank statements: the headings under which each column may
 * appear, a pattern for headings that may be left aside, and the message naming the columns a file
 * needs. The sides are the bank's, so 贷方 (credit) stands under `income` and 借方 (debit) under
 * `outlay`. The pattern looks for its words anywhere in a heading, but a heading with 费 or 税 never
 * matches, as it may hold a fee or a tax: 交易渠道 matches, 渠道费 doesn't. A match alone doesn't make a
 * column unneeded, for 付款金额 matches through 付款 and is yet a heading of `outlay`. The pattern's
 * English words are lower case and it ignores no case, so `Branch` matches only once lowered.
 */
import type { Columns } from '../../table-files/find-table.ts'

/**
 * Money comes in one of three shapes: `income` and `outlay` apart, a signed `amount`, or an
 * `amount` with its `direction`. The other party is either named outright as `counterparty`, or is
 * one of `payer` and `payee`, depending on which way the money went. Each key needs its list of
 * headings below, where no heading stands under two keys; one that did would leave open what its
 * column means.
 */
export type BankStatementColumn =
  | 'day'
  | 'income'
  | 'outlay'
  | 'amount'
  | 'direction'
  | 'balance'
  | 'currency'
  | 'account'
  | 'counterparty'
  | 'payer'
  | 'payee'
  | 'summary'
  | 'purpose'
  | 'remark'
  | 'reference'

/** As banks name them in what their online banking exports, and as our own template does. */
export const bankStatementColumns: Columns<BankStatementColumn> = {
  // Balances count by the day on which the bank books.
  day: [
    'transaction_date',
    '记账日期',
    '入账日期',
    '会计日期',
    '交易日期',
    '交易日',
    '记账日',
    '交易日期时间',
    '交易时间',
    '记账时间',
    '入账时间',
    '发生日期',
    '日期',
    'posting date',
    'date',
  ],
  income: [
    '贷方发生额',
    '贷方发生额（收入）',
    '发生额（贷方）',
    '贷方发生额/元（收入）',
    '贷方金额',
    '贷方金额（收入）',
    '贷方交易金额',
    '贷方',
    '贷',
    '记账金额（收入）',
    '交易金额（收入）',
    '收入金额',
    '收入发生额',
    '收入（贷方）',
    '收入',
    '存入金额',
    '存入',
    '转入金额',
    '收款金额',
    'credit amount',
    'credit',
    'deposits',
    'deposit',
    'money in',
  ],
  outlay: [
    '借方发生额',
    '借方发生额（支取）',
    '发生额（借方）',
    '借方发生额/元（支取）',
    '借方发生额（支出）',
    '借方金额',
    '借方金额（支出）',
    '借方交易金额',
    '借方',
    '借',
    '记账金额（支出）',
    '交易金额（支出）',
    '支出金额',
    '支出发生额',
    '支出（借方）',
    '支出',
    '支取金额',
    '支取',
    '转出金额',
    '付款金额',
    'debit amount',
    'debit',
    'withdrawals',
    'withdrawal',
    'money out',
  ],
  amount: [
    'amount',
    '交易金额',
    '发生额',
    '交易发生额',
    '发生金额',
    '记账金额',
    '收支金额',
    '金额',
    'transaction amount',
  ],
  direction: [
    'transaction_type',
    '借贷标志',
    '借贷标识',
    '借贷方向',
    '借贷',
    '借贷类型',
    '收支标志',
    '收支方向',
    '收支类型',
    '收支',
    '收付标志',
    '收付',
    '来往账标志',
    '往来标志',
    '资金流向',
    '交易方向',
    '方向',
    '交易类型',
    'type',
  ],
  balance: [
    '账户余额',
    '交易后余额',
    '余额',
    '本次余额',
    '当前余额',
    '联机余额',
    '账面余额',
    '记账后余额',
    'balance',
    'running balance',
  ],
  currency: ['记账币种', '交易币种', '交易货币', '币种', '货币', '币别', 'currency'],
  account: ['本方账号', '我方账号', '查询账号', '本方账户', '账户账号', '账号', 'account number'],
  counterparty: [
    'counterparty',
    '对方户名',
    '对方名称',
    '对方单位名称',
    '对方单位',
    '对方账户名称',
    '对方账号名称',
    '对方账户名',
    '对方客户名称',
    '对手方名称',
    '对手户名',
    '收（付）方名称',
    '收付方名称',
    '收付款方名称',
    '收/付款人名称',
    '交易对方',
    '交易对手',
    '交易对手名称',
    '对方',
  ],
  payer: ['付款人名称', '付款人户名', '付款方名称', '付款方户名', '付款人', '付款方', '付款单位'],
  payee: ['收款人名称', '收款人户名', '收款方名称', '收款方户名', '收款人', '收款方', '收款单位'],
  summary: ['description', '摘要', '交易摘要', '摘要说明', '业务摘要', '摘要描述', '交易描述', '交易说明', 'details'],
  purpose: ['用途', '交易用途', '资金用途', '款项用途', '业务类型'],
  remark: ['附言', '交易附言', '客户附言', '备注', '交易备注', '交易详情', '备注信息', 'memo'],
  reference: [
    'reference_number',
    '交易流水号',
    '账户明细编号-交易流水号',
    '银行流水号',
    '主机交易流水号',
    '主机流水号',
    '核心流水号',
    '柜员流水号',
    '柜员交易号',
    '业务流水号',
    '流水号',
    '业务参考号',
    '交易参考号',
    '交易序列号',
    '交易编号',
    '参考号',
    '回单编号',
    '电子回单号',
    '凭证号码',
    '凭证号',
    'reference',
    'reference number',
  ],
}

/**
 * What banks tell beside that: who served whom where, by which paper, and once more when. Much of it goes by names that
 * only one bank uses, but none holds money.
 */
export const unneededOfStatements = new RegExp(
  `^(?!.*[费税]).*(${[
    '柜员|操作员|经办|复核|授权|网点|机构|分行|支行|开户|行名|行号|银行|渠道|地点|地区|设备|终端|商户',
    '账户|账号|帐号|卡号|户名|名称|客户|收款|付款|对方|对手|交易方',
    '日期|时间|起息|币|钞汇|汇率|余额|借贷|收支|方向',
    '序号|编号|流水|凭证|票据|支票|单号|回单|批次|代码|标志|标识|状态|类型|类别|种类|渠道|冲正|打印|次数',
    '摘要|用途|附言|备注|说明|信息|详情|留言',
    'branch|teller|date|time|code|check|cheque|slip|number|ref|category|status|channel|name|account|currency|balance|remark|note|payee|payer|particulars',
  ].join('|')})`,
)

/** What somebody learns whose file has no such table. */
export const neededColumns =
  '需要的列：“交易日期”，以及“收入金额”和“支出金额”（或“借方发生额”和“贷方发生额”），或带正负号的“交易金额”，或“交易金额”和“借贷标志”'
