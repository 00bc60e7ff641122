/*
 * Supplies the example vouchers, bank lines, filings and calendar days that desktop and mobile
 * pages share. Customer, sale total, rent and voucher numbers derive from mainFigures, so they
 * follow it; dates and states are fixed text. Mobile pages filter on the exact state strings and
 * take the first filings, so wording and order matter.
 */
import { formatFigure } from '#domain/money.ts'
import type { DemoTone } from '../pages/pieces.tsx'
import { mainFigures } from './figures.ts'

const { vouchers: counts, sale, bank } = mainFigures
/**
 * Posted, awaiting and draft vouchers share one number series: 92 + 1 + 3 = 96.
 */
const lastNumber = counts.posted + counts.awaitingReview + counts.drafts
/**
 * Counts back from the newest: place 0 gives 记-0096 and place 3 gives 记-0093.
 */
const numbered = (place: number) => `记-${String(lastNumber - place).padStart(4, '0')}`

export type Example = {
  state: string
  tone: DemoTone
}

export const vouchers: readonly (Example & { day: string; number: string; summary: string })[] = [
  { day: '07-28', number: numbered(0), summary: `收到${sale.customer}货款`, state: '待审核', tone: 'warning' },
  { day: '07-27', number: numbered(1), summary: '支付 7 月仓库租金', state: '已平衡', tone: 'success' },
  { day: '07-27', number: numbered(2), summary: '购买办公用品', state: '草稿', tone: 'muted' },
  { day: '07-24', number: numbered(3), summary: '支付快递费', state: '草稿', tone: 'muted' },
]

/**
 * The rent is negated because it leaves the account. Texts must differ, as MobileBankPage uses
 * them as keys.
 */
export const transactions: readonly (Example & { day: string; text: string; amount: string })[] = [
  { day: '07-28', text: `${sale.customer}货款`, amount: formatFigure(sale.total), state: '已匹配', tone: 'success' },
  { day: '07-27', text: '仓库租金', amount: formatFigure(-bank.rent), state: '候选', tone: 'primary' },
  { day: '07-24', text: '支付平台提现', amount: formatFigure(8_420_00n), state: '待确认', tone: 'warning' },
  { day: '07-23', text: '演示客户丁货款', amount: formatFigure(12_300_00n), state: '待确认', tone: 'warning' },
]

/** Each with the day until which the company wants it done. */
export const filings: readonly (Example & { name: string; day: string })[] = [
  { name: '增值税申报表', day: '07-30', state: '临近', tone: 'warning' },
  { name: '个人所得税扣缴申报', day: '07-31', state: '计划', tone: 'muted' },
  { name: '社保和公积金核对', day: '08-05', state: '计划', tone: 'muted' },
]

export const today = 28
/**
 * Days of the month, Monday first; the week crosses into August, so 31 is followed by 1.
 */
export const thisWeek = [27, 28, 29, 30, 31, 1, 2]
export const lastWeek = [20, 21, 22, 23, 24, 25, 26]
