/*
 * Draws the comparison of a regional page as a description list, followed by two buttons. Each row
 * gives one term with two descriptions, its value and a note, which stand in three columns from
 * the `md` width on and below each other before that.
 */
import { ArrowRightIcon } from '@phosphor-icons/react/ArrowRight'
import { Button } from '#client/ui/button.tsx'
import { SiteSection } from '../site-frame.tsx'
import type { RegionalLandingContent } from './content.ts'

interface RegionalComparisonSectionProps {
  content: RegionalLandingContent
  entryHref: string
}

/**
 * Both buttons lead to the same `entryHref` and differ in label and look alone. Row labels are the
 * React keys, so they must not repeat.
 */
export const RegionalComparisonSection = ({ content: { comparison }, entryHref }: RegionalComparisonSectionProps) => (
  <SiteSection id="comparison" eyebrow={comparison.badge} title={comparison.title} note={comparison.description}>
    <dl>
      {comparison.rows.map(({ label, value, note }) => (
        <div key={label} className="grid gap-x-6 border-b py-3 text-sm first:border-t md:grid-cols-[9rem_15rem_1fr]">
          <dt className="text-muted-foreground">{label}</dt>
          <dd className="font-semibold first-letter:uppercase">{value}</dd>
          <dd className="text-muted-foreground">{note}</dd>
        </div>
      ))}
    </dl>
    <div className="grid gap-2 pt-5 sm:flex">
      <Button asChild size="lg">
        <a href={entryHref}>
          {comparison.primaryAction}
          <ArrowRightIcon aria-hidden />
        </a>
      </Button>
      <Button asChild size="lg" variant="outline">
        <a href={entryHref}>{comparison.secondaryAction}</a>
      </Button>
    </div>
  </SiteSection>
)
