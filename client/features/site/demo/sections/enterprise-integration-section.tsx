/*
 * Lays out the section on enterprise connections: a column with a note, a link to the request form
 * and four capability points, beside a drawing of a sync. The locale picks one set of texts from
 * `integrationTexts`, and the same locale goes on to `SyncMonitor`, so both columns speak one
 * language. The section's own name stays Chinese, which is why `lang` is set again on the title,
 * the note and the inner grid.
 */
import { ArrowsClockwiseIcon } from '@phosphor-icons/react/ArrowsClockwise'
import { ClockCounterClockwiseIcon } from '@phosphor-icons/react/ClockCounterClockwise'
import { KeyIcon } from '@phosphor-icons/react/Key'
import { LockKeyIcon } from '@phosphor-icons/react/LockKey'
import type { SiteLocale } from '#domain/sites.ts'
import { Reveal } from '../../motion/reveal.tsx'
import { RequestLink } from '../../request-link.tsx'
import { Point, SiteSection } from '../../site-frame.tsx'
import { integrationTexts } from './integration-texts.ts'
import { SyncMonitor } from './sync-monitor.tsx'

/**
 * Matched by index with `texts.capabilities`: `icons[0]` goes to the SAP sync, `icons[3]` to the
 * job tracking. Reordering the capabilities in one locale alone would put the wrong icon beside
 * them there, and a fifth would find `undefined`.
 */
const icons = [ArrowsClockwiseIcon, LockKeyIcon, KeyIcon, ClockCounterClockwiseIcon]

export function EnterpriseIntegrationSection({ locale = 'zh-CN' }: { locale?: SiteLocale }) {
  const texts = integrationTexts[locale]
  return (
    <SiteSection
      id="integrations"
      aria-label="企业连接能力"
      // Of the name alone: what stands inside says its own language.
      lang="zh-CN"
      isWide
      entrance={{ y: 24, duration: 0.5 }}
      className="overflow-x-clip bg-[radial-gradient(hsl(var(--border)/0.6)_1px,transparent_1px)] bg-size-[1.25rem_1.25rem]"
      eyebrow="SAP / ERP / API / MCP"
      title={<span lang={locale}>{texts.title}</span>}
      note={<span lang={locale}>{texts.paragraph}</span>}
    >
      <div lang={locale} className="grid grid-cols-1 gap-x-14 gap-y-8 lg:grid-cols-[minmax(0,1fr)_minmax(0,26rem)]">
        <Reveal y={24} duration={0.5} className="grid content-start gap-6">
          <p className="text-pretty text-muted-foreground text-sm leading-relaxed">
            {texts.note} <RequestLink>{texts.request}</RequestLink>
          </p>
          <div className="grid gap-x-8 gap-y-6 sm:grid-cols-2">
            {texts.capabilities.map(([title, description, meta], place) => (
              <Point key={title} icon={icons[place]} title={title} meta={meta}>
                {description}
              </Point>
            ))}
          </div>
        </Reveal>
        <Reveal x={28} y={0} duration={0.55} delay={0.1}>
          <SyncMonitor locale={locale} />
        </Reveal>
      </div>
    </SiteSection>
  )
}
