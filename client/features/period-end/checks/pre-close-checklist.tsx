import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { Link } from 'react-router'
import { type Tone, ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { HelpTip } from '#client/ui/help-tip.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { OpenWork } from '#domain/counts.ts'
import type { FinanceDataQuality } from '#domain/period-end/api.ts'
import { preCloseChecklist } from '#domain/period-end/close-checklist.ts'

const sources: Record<FinanceDataQuality['period']['source'], string> = {
  accounting_period: '会计期间',
  as_of: '指定日期',
  calendar_month: '自然月',
}

export function PreCloseChecklist({ answer }: { answer: FinanceDataQuality }) {
  const items = preCloseChecklist(answer)
  const pending = OpenWork.checks(items)
  const [text, tone]: [string, Tone] = pending === 0 ? ['可以结账', 'success'] : [`${pending} 项待处理`, 'warning']
  const { name, end_date, source } = answer.period
  return (
    <Card role="region" aria-label="结账前检查">
      <CardBar
        title={
          <span className="flex items-center gap-1.5">
            结账前检查
            <span className="font-normal text-muted-foreground">{name}</span>
            <ToneBadge tone={tone} className="font-normal">
              {text}
            </ToneBadge>
            <HelpTip label="结账前检查">
              <p>
                按凭证审核记账、银行对账、余额方向与重复记录的顺序逐项确认；改动历史账簿请走红冲，不要直接修改已过账凭证。
              </p>
              <p>只统计已过账凭证；余额累计到期间期末。这里列出让首页数字不可信的原因，并给出凭证与流水的入口。</p>
            </HelpTip>
          </span>
        }
        facts={[{ name: `仅已过账 · ${sources[source]}`, value: `截至 ${end_date}`, note: '口径' }]}
      />
      <ul>
        {items.map(({ key, label, detail, done, href }) => (
          <li
            key={key}
            className="flex min-h-10 items-center gap-3 border-b px-table-cell-x py-1 text-sm last:border-b-0"
          >
            <Mark isDone={done} />
            <p className="grid min-w-0 flex-1 gap-x-3 md:grid-cols-[13rem_minmax(0,1fr)]">
              <span className="font-medium">{label}</span>
              <span className="text-muted-foreground">{detail}</span>
            </p>
            {!done && (
              <RowAction isNext asChild>
                <Link to={href} aria-label={`去处理 ${label}`}>
                  去处理
                </Link>
              </RowAction>
            )}
          </li>
        ))}
      </ul>
    </Card>
  )
}

const Mark = ({ isDone }: { isDone: boolean }) =>
  isDone ? (
    <CheckCircleIcon role="img" aria-label="已完成" weight="duotone" className="size-5 shrink-0 text-success" />
  ) : (
    <WarningCircleIcon role="img" aria-label="待处理" weight="duotone" className="size-5 shrink-0 text-warning" />
  )
