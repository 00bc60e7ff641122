import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { DialogFooter } from '#client/ui/dialog.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import type {
  InvoiceMatchOutcome,
  InvoiceMatchPreview,
  InvoiceMatchSuggestion,
} from '#domain/banking/settlement/api.ts'

/** As they are typed. */
export interface Tolerances {
  days: string
  percent: string
  score: string
}

const fields: readonly {
  name: keyof Tolerances
  label: string
  hint: string
  min: number
  max: number
  step: number
}[] = [
  { name: 'days', label: '日期容差（天）', hint: '发票日期与流水日期相差不超过此天数', min: 1, max: 90, step: 1 },
  { name: 'percent', label: '金额容差（%）', hint: '发票金额与流水金额误差不超过此百分比', min: 0, max: 10, step: 0.1 },
  { name: 'score', label: '最低匹配分数', hint: '匹配分数不低于此值才推荐（满分100）', min: 50, max: 100, step: 1 },
]

interface ConfigStepProps {
  tolerances: Tolerances
  onChange: (tolerances: Tolerances) => void
  isBusy: boolean
  onStart: () => void
}

export const InvoiceMatchConfigStep = ({ tolerances, onChange, isBusy, onStart }: ConfigStepProps) => (
  <form
    noValidate
    className="grid gap-4"
    onSubmit={(event) => {
      event.preventDefault()
      onStart()
    }}
  >
    {fields.map(({ name, label, hint, ...bounds }) => (
      <Field key={name} label={label} hint={hint}>
        <Input
          type="number"
          inputMode="decimal"
          {...bounds}
          value={tolerances[name]}
          onChange={({ target }) => onChange({ ...tolerances, [name]: target.value })}
        />
      </Field>
    ))}
    <DialogFooter>
      <Button type="submit" disabled={isBusy}>
        {isBusy && <LoadingIndicator label="正在分析" />}
        {isBusy ? '分析中...' : '开始匹配'}
      </Button>
    </DialogFooter>
  </form>
)

const scoreTone = (score: number): string =>
  score >= 90 ? 'text-success' : score >= 70 ? 'text-primary' : 'text-warning'

const columns: Column<InvoiceMatchSuggestion>[] = [
  {
    title: '匹配类型',
    value: ({ match_type }) => (match_type === 'exact' ? '精确' : '模糊'),
    show: ({ match_type }) => (
      <ToneBadge tone={match_type === 'exact' ? 'primary' : 'neutral'}>
        {match_type === 'exact' ? '精确' : '模糊'}
      </ToneBadge>
    ),
    width: 'w-22',
  },
  {
    title: '匹配原因',
    value: ({ match_reason }) => match_reason,
    // All that is known of a pair, so none of it is cut.
    show: ({ match_reason }) => <span className="whitespace-normal">{match_reason}</span>,
    isQuiet: true,
  },
  {
    title: '匹配分数',
    value: ({ match_score }) => String(match_score),
    show: ({ match_score }) => (
      <span className={cn('font-medium tabular-nums', scoreTone(match_score))}>{match_score}</span>
    ),
    width: 'w-22',
  },
]

const SuggestionCard = ({ suggestion }: { suggestion: InvoiceMatchSuggestion }) => {
  const [type, reason, score] = columns.map(({ show }) => show?.(suggestion))
  return (
    <>
      <span className="flex items-center justify-between">
        {type}
        <span>
          <span className="mr-1 text-muted-foreground text-xs">匹配分数</span>
          {score}
        </span>
      </span>
      <p className="mt-1 text-muted-foreground">{reason}</p>
    </>
  )
}

interface PreviewStepProps {
  preview: InvoiceMatchPreview
  isBusy: boolean
  onBack: () => void
  onConfirm: () => void
}

export function InvoiceMatchPreviewStep({ preview: { matches }, isBusy, onBack, onConfirm }: PreviewStepProps) {
  const countOf = (type: string) => matches.filter(({ match_type }) => match_type === type).length
  return (
    <>
      <div className="flex flex-wrap items-center gap-2 text-sm">
        <span>找到 {matches.length} 条匹配建议</span>
        <ToneBadge>{countOf('exact')} 条精确匹配</ToneBadge>
        <ToneBadge>{countOf('fuzzy')} 条模糊匹配</ToneBadge>
      </div>
      <div className="max-h-96 overflow-y-auto rounded-card border">
        <DataTable
          label="匹配建议"
          list={listed(matches)}
          columns={columns}
          keyOf={(_, place) => String(place)}
          card={(suggestion) => <SuggestionCard suggestion={suggestion} />}
          empty={{ title: '没有符合条件的付款', description: '可以返回放宽容差，或先导入银行流水。' }}
        />
      </div>
      <DialogFooter>
        <Button type="button" variant="outline" disabled={isBusy} onClick={onBack}>
          返回
        </Button>
        <Button type="button" disabled={isBusy} onClick={onConfirm}>
          {isBusy && <LoadingIndicator label="正在确认" />}
          {isBusy ? '确认中...' : '确认创建'}
        </Button>
      </DialogFooter>
    </>
  )
}

interface ResultStepProps {
  outcome: InvoiceMatchOutcome
  onClose: () => void
}

export const InvoiceMatchResultStep = ({ outcome: { created, skipped }, onClose }: ResultStepProps) => (
  <div className="grid justify-items-center gap-3 py-4 text-center">
    <CheckCircleIcon aria-hidden weight="duotone" className="size-14 text-success" />
    <h3 className="font-semibold text-lg">匹配完成！</h3>
    <p className="text-muted-foreground text-sm">
      成功创建 {created} 条匹配记录{skipped > 0 && `，跳过 ${skipped} 条`}
    </p>
    <Button type="button" onClick={onClose}>
      完成
    </Button>
  </div>
)
