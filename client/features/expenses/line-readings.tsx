/*
 * Renders two notes on a draft line: the category suggested for it and what was read from its
 * invoice. Both take their facts from the line and draw nothing when these are missing. They don't
 * change the line themselves; `onAdopt` hands the suggested id to the parent, which does. What
 * comes from AI carries a label and a disclaimer, while an invoice read by the built-in rules gets
 * a sentence of its own instead.
 */
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { AI_DISCLAIMER_GENERAL, AI_DISCLAIMER_OCR, AI_GENERATED_LABEL } from '#domain/ai/labels.ts'
import type { ExpenseCategory } from '#domain/expenses/api.ts'
import { type DraftClaimItem, SuggestionSourceLabels } from './draft-items.ts'

const GeneratedNote = ({ children }: { children: string }) => (
  <p className="flex flex-wrap items-center gap-1.5 text-muted-foreground text-xs">
    <ToneBadge>{AI_GENERATED_LABEL}</ToneBadge>
    {children}
  </p>
)

interface CategoryProposalProps {
  line: DraftClaimItem
  categories: readonly ExpenseCategory[]
  onAdopt: (categoryId: string) => void
}

export function CategoryProposal({ line, categories, onAdopt }: CategoryProposalProps) {
  // A line without a source counts as suggested by AI and so gets the disclaimer. The share runs
  // from 0 to 1: 0.876 is shown as 88%, and 0 hides the percentage.
  const { ai_suggested_category_id: id, ai_reasoning: reasoning, ai_confidence: share = 0, ai_source = 'ai' } = line
  // A suggestion without its reasoning isn't shown at all, not even its name.
  if (!id || !reasoning) return null
  // An id that isn't among the categories given falls back to the general word for a category.
  const name = categories.find((category) => category.id === id)?.display_name ?? '费用类别'
  const count = line.ai_evidence_count ?? 0
  return (
    <div className="grid gap-1 rounded-card bg-muted/50 p-3 text-sm">
      <p className="flex flex-wrap items-center gap-x-2">
        <span>
          AI 推荐：<strong className="font-medium">{name}</strong>
          {share > 0 && `（${Math.round(share * 100)}%）`}
        </span>
        {line.category_id !== id && (
          <Button type="button" variant="link" size="sm" className="h-auto px-0" onClick={() => onAdopt(id)}>
            采用建议
          </Button>
        )}
      </p>
      <p className="text-muted-foreground text-xs">{reasoning}</p>
      <p className="text-muted-foreground text-xs">
        来源：{SuggestionSourceLabels[ai_source]}
        {count > 0 && ` · 参考 ${count} 次历史确认`}
      </p>
      {ai_source === 'ai' && <GeneratedNote>{AI_DISCLAIMER_GENERAL}</GeneratedNote>}
    </div>
  )
}

export function InvoiceReading({ line: { invoice_metadata: read, isReadByRules } }: { line: DraftClaimItem }) {
  if (!read) return null
  // Pairs of a label, which is also the React key, and a text; an empty text is drawn as 未识别. In
  // the last pair `|| []` makes flatMap drop empty descriptions, so 'a', '' and 'b' become 'a、b'
  // without a doubled separator.
  const facts = [
    ['销售方', read.seller_name],
    ['购买方', read.buyer_name],
    ['销售方税号', read.seller_tax_id],
    ['购买方税号', read.buyer_tax_id],
    ['税率', read.tax_rate],
    ['税额', read.tax_amount],
    ['价税合计', read.total_amount],
    ['明细', read.items.flatMap(({ description }) => description || []).join('、')],
  ] as const
  return (
    <section aria-label="发票识别结果" className="grid gap-2 rounded-card bg-muted/50 p-3 text-sm">
      <h5 className="font-medium">发票识别结果（待确认）</h5>
      {isReadByRules ? (
        <p className="text-muted-foreground text-xs">由内置规则从文件中读取，请核对后采用。</p>
      ) : (
        <GeneratedNote>{AI_DISCLAIMER_OCR}</GeneratedNote>
      )}
      <dl className="grid gap-x-4 gap-y-1 text-xs sm:grid-cols-2">
        {facts.map(([name, value]) => (
          <div key={name} className="flex min-w-0 last:sm:col-span-2">
            <dt className="shrink-0 text-muted-foreground">{name}：</dt>
            <dd className="min-w-0 break-words">{value || '未识别'}</dd>
          </div>
        ))}
      </dl>
    </section>
  )
}
