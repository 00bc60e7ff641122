/*
 * Builds the section that presents the ways into the product: a preview picture with its caption,
 * then a row of entry points, then a command line demo if a package name is configured. The locale
 * selects the texts and is passed on to `CliTerminal`, so the terminal follows the language of the
 * rest. Each part is wrapped in its own `Reveal`, apart from the terminal.
 */
import { DesktopIcon } from '@phosphor-icons/react/Desktop'
import { GlobeSimpleIcon } from '@phosphor-icons/react/GlobeSimple'
import { LinkSimpleIcon } from '@phosphor-icons/react/LinkSimple'
import { SquaresFourIcon } from '@phosphor-icons/react/SquaresFour'
import { npmPackage } from '#client/core/settings.ts'
import type { SiteLocale } from '#domain/sites.ts'
import { Reveal } from '../../motion/reveal.tsx'
import { Point, SiteSection } from '../../site-frame.tsx'
import { CliTerminal } from './cli-terminal.tsx'
import { entryPointTexts } from './entry-point-texts.ts'

/**
 * Matched by index with `texts.entries`, which has three in each locale: web, desktop, local
 * agent. An entry added to the texts needs its icon here at the same place.
 */
const icons = [GlobeSimpleIcon, DesktopIcon, LinkSimpleIcon]

export function ProductEntryPointsSection({ locale = 'zh-CN' }: { locale?: SiteLocale }) {
  const texts = entryPointTexts[locale]
  // The id on the title is what `aria-labelledby` points to, so the two strings must change
  // together or the section loses its name. Entries are delayed by their place times 0.06, which
  // gives 0, 0.06 and 0.12, so they come in one after the other. `npmPackage` guards the terminal:
  // without a package name the section ends at the entries.
  return (
    <SiteSection
      isWide
      entrance={{ y: 16, duration: 0.35, amount: 0.25 }}
      aria-labelledby="agent-access-title"
      className="overflow-x-clip"
      eyebrow={
        <span className="flex items-center gap-1.5">
          <SquaresFourIcon aria-hidden className="size-icon" />
          {texts.badge}
        </span>
      }
      title={<span id="agent-access-title">{texts.title}</span>}
      note={texts.paragraph}
    >
      <div className="grid grid-cols-1 gap-8">
        <Reveal x={-16} y={0} duration={0.35} amount={0.2}>
          <figure className="grid gap-2.5">
            <img
              src="/dashboard-preview.webp"
              srcSet="/dashboard-preview@2x.webp 2x"
              width={1150}
              height={600}
              alt={texts.pictureAlt}
              loading="lazy"
              decoding="async"
              className="w-full rounded-card border shadow-md max-md:h-[27rem] max-md:object-cover max-md:object-right-top"
            />
            <figcaption className="text-muted-foreground text-xs">{texts.caption}</figcaption>
          </figure>
        </Reveal>
        <div className="grid gap-x-8 gap-y-6 md:grid-cols-3">
          {texts.entries.map(([title, description], place) => (
            <Reveal key={title} x={16} y={0} duration={0.3} delay={place * 0.06} amount={0.2}>
              <Point icon={icons[place]} title={title}>
                {description}
              </Point>
            </Reveal>
          ))}
        </div>
        {npmPackage && <CliTerminal locale={locale} />}
      </div>
    </SiteSection>
  )
}
