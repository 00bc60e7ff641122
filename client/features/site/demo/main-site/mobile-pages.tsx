/*
 * Builds the smaller mobile counterparts of six demo pages, from the same examples and figures as
 * the desktop ones. Each page shortens its lists by filtering or slicing shared arrays, which
 * leaves those arrays unchanged for other pages. Only the assistant page passes actions on, and
 * only it and the voucher page read the module record.
 */
import { ControlButton } from '#client/ui/control.tsx'
import { wholePercent } from '#domain/money.ts'
import { MobileList, MobileTiles } from '../pages/mobile-pieces.tsx'
import { DemoBadge, DemoCard, DemoHeaderCard, DemoLine, type DemoTone } from '../pages/pieces.tsx'
import type { DemoMobileProps } from '../records.ts'
import { DemoAgentExchange } from './agent-exchange.tsx'
import { DemoCalendar } from './calendar.tsx'
import { filings, thisWeek, transactions, vouchers } from './examples.ts'
import { mainFigures } from './figures.ts'

const { matchRate, unmatchedLines, tax, contracts } = mainFigures

/**
 * Each button hands its whole action object to onAction. Labels double as React keys, so two
 * actions of the module must not share one.
 */
export const MobileAgentPage = ({ module, onAction }: DemoMobileProps) => (
  <>
    <MobileList title="AI 助手" badge={<DemoBadge>人工确认</DemoBadge>}>
      <DemoAgentExchange />
    </MobileList>
    <div className="grid grid-cols-2 gap-3">
      {module.actions.map((action) => (
        <ControlButton
          key={action.label}
          onClick={() => onAction(action)}
          className="h-12 rounded-button border border-input/60 bg-background font-medium text-sm"
        >
          {action.label}
        </ControlButton>
      ))}
    </div>
  </>
)

/**
 * Leaves out vouchers whose state is 已平衡, so three of the four examples remain. Rewording that
 * state in examples.ts would bring the fourth back.
 */
export const MobileVoucherPage = ({ module }: DemoMobileProps) => (
  <>
    <MobileTiles metrics={module.metrics} hasNotes />
    <MobileList title="最近凭证">
      {vouchers
        .filter(({ state }) => state !== '已平衡')
        .map(({ number, summary, state, tone }) => (
          <DemoLine key={number} end={<DemoBadge tone={tone}>{state}</DemoBadge>}>
            {number} {summary}
          </DemoLine>
        ))}
    </MobileList>
  </>
)

/**
 * The match rate is passed as a ratio, 0.96 for 96 matched lines out of 100, and the 4 left over
 * come from the same counts. The list drops the 候选 line, so it shows three examples and not all
 * four open lines.
 */
export const MobileBankPage = () => (
  <>
    <DemoCard className="border-primary/30 bg-primary/8">
      <div className="p-3">
        <p className="text-sm">自动匹配率</p>
        <p className="font-semibold text-3xl text-primary tabular-nums">{wholePercent(matchRate)}</p>
        <p className="text-sm">剩余 {unmatchedLines} 笔待确认</p>
      </div>
    </DemoCard>
    <MobileList title="对账匹配看板">
      {transactions
        .filter(({ state }) => state !== '候选')
        .map(({ text, amount, state, tone }) => (
          <DemoLine key={text} end={<DemoBadge tone={tone}>{state}</DemoBadge>}>
            {text} <span className="tabular-nums">{amount}</span>
          </DemoLine>
        ))}
    </MobileList>
  </>
)

/**
 * The tuple type keeps the third item a DemoTone; left to inference, these arrays would be plain
 * lists of strings and the badge would reject the tone.
 */
const statements: readonly (readonly [name: string, state: string, tone: DemoTone])[] = [
  ['资产负债表', '已生成', 'success'],
  ['利润表', '已生成', 'success'],
  ['现金流量表', '待复核', 'warning'],
]

/**
 * Returns an array without a fragment, so each list needs its key; the statement name serves as
 * one.
 */
export const MobileReportsPage = () =>
  statements.map(([name, state, tone]) => (
    <MobileList key={name} title={name} badge={<DemoBadge tone={tone}>{state}</DemoBadge>}>
      <p className="p-3 text-muted-foreground text-sm">2026 年 7 月 · 演示数据</p>
    </MobileList>
  ))

/**
 * Takes the first two filings by position, and these are the two due this week. Reordering the
 * filings, or adding an earlier one, changes what appears under the badge.
 */
export const MobileTaxPage = () => (
  <>
    <MobileList title="合规日历" badge={<DemoBadge tone="warning">本周 {tax.dueThisWeek} 项</DemoBadge>}>
      <DemoCalendar days={thisWeek} />
    </MobileList>
    <MobileList title="申报清单">
      {filings.slice(0, 2).map(({ name, day }) => (
        <DemoLine key={name}>
          {name} · {day}
        </DemoLine>
      ))}
    </MobileList>
  </>
)

/**
 * The high-risk count comes from mainFigures, but the follow-up lines are fixed text and double as
 * keys, so they must differ.
 */
export const MobileLegalPage = () => (
  <>
    <DemoCard className="border-warning/40 bg-warning/8">
      <DemoHeaderCard title="合同风险">
        <DemoBadge tone="warning">高风险 {contracts.highRisk}</DemoBadge>
      </DemoHeaderCard>
      <p className="p-3 text-sm">付款条款缺少违约责任，请核对并生成补充协议。</p>
    </DemoCard>
    <MobileList title="待跟进节点">
      {['逾期客户的催款函已生成', '技术服务合同 3 天后到期', '设备采购合同待盖章'].map((text) => (
        <DemoLine key={text}>{text}</DemoLine>
      ))}
    </MobileList>
  </>
)
