import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { Link } from 'react-router'
import { type Tone, ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardDescription, CardTitle } from '#client/ui/card.tsx'
import type { FinanceDataQuality } from '#domain/period-end/api.ts'
import { preCloseChecklist } from '#domain/period-end/close-checklist.ts'

export function PreCloseChecklist({ answer }: { answer: FinanceDataQuality }) {
  const items = preCloseChecklist(answer)
  const pending = items.filter(({ done }) => !done).length
  const [text, tone]: [string, Tone] = pending === 0 ? ['可以结账', 'success'] : [`${pending} 项待处理`, 'warning']
  return (
    <Card role="region" aria-label="结账前检查">
      <div className="grid gap-1 border-b px-table-cell-x py-2.5">
        <CardTitle className="flex items-center gap-2">
          <Mark isDone={pending === 0} />
          结账前检查
          <ToneBadge tone={tone} className="font-normal">
            {text}
          </ToneBadge>
        </CardTitle>
        <CardDescription className="text-xs">
          按凭证审核记账、银行对账、余额方向与重复记录的顺序逐项确认；改动历史账簿请走红冲，不要直接修改已过账凭证。
        </CardDescription>
      </div>
      <ul>
        {items.map(({ key, label, detail, done, href }) => (
          <li
            key={key}
            className="flex min-h-11 items-center gap-2.5 border-b px-table-cell-x py-1.5 text-sm last:border-b-0"
          >
            <Mark isDone={done} />
            <p className="flex min-w-0 flex-1 flex-wrap gap-x-3">
              <span className="font-medium">{label}</span>
              <span className="text-muted-foreground">{detail}</span>
            </p>
            {!done && (
              <Button asChild variant="outline" size="sm">
                <Link to={href} aria-label={`去处理 ${label}`}>
                  去处理
                </Link>
              </Button>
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
