/*
 * Shows what a tax calculation rests on: the tax location with its date and verified zones, and
 * the rule with the document behind it. Each half appears if its data is given, with a dividing
 * line when both are there. Empty names fall back to general wording. The document's title and
 * reference pass through `isNewTo`, which drops empty texts and repeats, so a law whose title
 * equals its reference is printed once.
 */
import { ArrowSquareOutIcon } from '@phosphor-icons/react/ArrowSquareOut'
import { MapPinIcon } from '@phosphor-icons/react/MapPin'
import type { CalculationBasis } from '#domain/tax/calculations/api.ts'

/**
 * Both types are taken from the API's `CalculationBasis`, so a change there reaches this note at
 * compile time. Either value may be absent on its own.
 */
interface CalculationBasisNoteProps {
  context: CalculationBasis['tax_context']
  rule: CalculationBasis['rule']
}

/** Where and by which document a tax was worked out. */
export function CalculationBasisNote({ context, rule }: CalculationBasisNoteProps) {
  // Without this an empty bordered box would remain when neither half is given. With one of them
  // present the section is drawn, and the rule drops its upper border if it comes first.
  if (!context && !rule) return null
  return (
    <section aria-label="本次计算依据" className="grid gap-2 rounded-card border p-3 text-muted-foreground text-xs">
      {context && (
        <div className="grid gap-0.5">
          <p className="flex items-center gap-1">
            <MapPinIcon aria-hidden className="size-3.5 shrink-0" />
            所在地计算上下文
          </p>
          <p className="text-foreground">
            {context.location_label || '已确认税务所在地'}
            {context.as_of_date && ` · 截至 ${context.as_of_date}`}
          </p>
          {context.eligible_special_zone_codes.length > 0 && (
            <p className="text-success">已核验区域资格：{context.eligible_special_zone_codes.join('、')}</p>
          )}
        </div>
      )}
      {rule && (
        <div className="grid gap-0.5 not-first:border-t not-first:pt-2">
          <p className="text-foreground">适用规则：{rule.name || '已发布税务规则'}</p>
          <p>{[rule.authority_title, rule.authority_reference].filter(isNewTo).join(' · ') || '规则依据已记录'}</p>
          {rule.authority_url && (
            <a
              href={rule.authority_url}
              target="_blank"
              rel="noopener noreferrer"
              className="inline-flex items-center gap-1 justify-self-start text-primary underline-offset-4 hover:underline"
            >
              查看权威原文
              <ArrowSquareOutIcon aria-hidden className="size-3.5" />
            </a>
          )}
        </div>
      )}
    </section>
  )
}

/** A law is its own reference. */
const isNewTo = (text: string, place: number, texts: readonly string[]): boolean =>
  text !== '' && texts.indexOf(text) === place
