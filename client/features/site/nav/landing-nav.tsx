/*
 * Draws the fixed bar of the public pages in two forms: a row of links on wide screens and a menu
 * that unfolds on narrow ones. Both forms are in the document at once, and classes from `fitting`
 * decide which one shows. They share the link list, the language props and the open state of the
 * site switcher, all held in `LandingNav`. The signed-in user decides whether the entry buttons
 * lead to an account or to the workspace.
 */
import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import { GithubLogoIcon } from '@phosphor-icons/react/GithubLogo'
import { GlobeSimpleIcon } from '@phosphor-icons/react/GlobeSimple'
import { ListIcon } from '@phosphor-icons/react/List'
import { XIcon } from '@phosphor-icons/react/X'
import { useEffect, useState } from 'react'
import { useLocation } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { legalOrigin, productDomain, sourceRepository } from '#client/core/settings.ts'
import { BrandMark } from '#client/shell/brand-mark.tsx'
import { docsUrl, siteOrigin } from '#client/shell/site-links.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { ControlButton } from '#client/ui/control.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import type { SiteLocale } from '#domain/sites.ts'
import { type LandingSiteKey, landingEntryUrl, landingWorkspaceUrl } from '../regions/entry-links.ts'
import { siteWidth } from '../site-frame.tsx'
import { SiteLink } from '../site-link.tsx'
import { RegionalLanguageSelect } from './regional-language-select.tsx'
import { LandingNavTexts } from './texts.ts'

const SiteSwitcherMenu = lazyPart(() => import('./site-switcher-menu.tsx').then((module) => module.SiteSwitcherMenu))
/**
 * With neither setting given there is nowhere to switch to, and the site button isn't drawn in
 * either form.
 */
const hasOtherSites = productDomain !== '' || legalOrigin !== ''

/**
 * Each name is used twice, as a key into the texts and as the fragment of a link, so renaming one
 * means changing the texts and the section's id as well.
 */
const anchors = ['features', 'demo', 'integrations', 'comparison'] as const

/** Regional names and English words are longer, so there the links fold away earlier. */
const fitting = {
  main: { wide: 'hidden lg:flex', folded: 'lg:hidden' },
  regional: { wide: 'hidden xl:flex', folded: 'xl:hidden' },
}

/** The browser connects to where people sign in before they follow a link there. */
function useConnectionAhead(origin: string) {
  useEffect(() => {
    // The marker keeps it to one link per document. There is no cleanup: the link outlasts the
    // bar, and a bar mounted later finds it and adds none. The `dataset` name below is the
    // camel-case form of this attribute, so the two must change together.
    if (document.head.querySelector('[data-landing-app-preconnect]')) return
    const link = Object.assign(document.createElement('link'), { rel: 'preconnect', href: origin })
    link.dataset.landingAppPreconnect = 'true'
    document.head.append(link)
  }, [origin])
}

function useIsScrolled() {
  const [isScrolled, setScrolled] = useState(false)
  useEffect(() => {
    // The state is a boolean, not the distance, so scrolling renders the bar anew only when the
    // 24px mark is crossed.
    const look = () => setScrolled(scrollY > 24)
    // A page can open already scrolled, for instance after a reload, and no scroll event need
    // follow.
    look()
    addEventListener('scroll', look, { passive: true })
    return () => removeEventListener('scroll', look)
  }, [])
  return isScrolled
}

interface EntryProps {
  siteKey: LandingSiteKey
  locale: SiteLocale
  className?: string
  onNavigate?: () => void
}

/** To an account, or to work for whoever is signed in. */
function MainEntry({ siteKey, locale, className, onNavigate }: EntryProps) {
  const { user } = useAuth()
  const texts = LandingNavTexts[locale]
  // Kind, target and label are chosen together, so the `data-landing-entry` mark always fits the
  // link. A signed-in user gets `workspace`, anyone else `register`.
  const [kind, href, label] = user
    ? ['workspace', landingWorkspaceUrl(siteKey), texts.dashboard]
    : ['register', landingEntryUrl(siteKey, 'register'), texts.register]
  return (
    <Button asChild className={className}>
      <a href={href} data-landing-entry={kind} onClick={onNavigate}>
        {label}
      </a>
    </Button>
  )
}

/**
 * Adds the login link for people who aren't signed in. `className` is taken out of the props
 * because it belongs to the wrapper here; left in `entry`, it would style the main button as well.
 */
function EntryButtons({ className, ...entry }: EntryProps) {
  const { user } = useAuth()
  return (
    <div className={className}>
      {!user && (
        <Button asChild variant="ghost">
          <a href={landingEntryUrl(entry.siteKey, 'login')} data-landing-entry="login" onClick={entry.onNavigate}>
            {LandingNavTexts[entry.locale].login}
          </a>
        </Button>
      )}
      <MainEntry {...entry} />
    </div>
  )
}

/**
 * All are optional: with none given this is the main site's bar in `zh-CN`. Without a locale, `us`
 * starts in `en-US` and the other sites in `zh-CN`.
 */
interface LandingNavProps {
  docsHref?: string
  siteKey?: LandingSiteKey
  locale?: SiteLocale
  onLocaleChange?: (locale: SiteLocale) => void
  brandName?: string
}

/** The bar of all public pages. It is fixed: a page leaves room for it (`pt-14`). */
export function LandingNav({
  docsHref = docsUrl(),
  siteKey = 'main',
  locale = siteKey === 'us' ? 'en-US' : 'zh-CN',
  onLocaleChange,
  brandName,
}: LandingNavProps) {
  const [isMenuOpen, setMenuOpen] = useState(false)
  // One state for both forms of the bar, so a switcher opened in the wide row is also open in the
  // folded menu if the window narrows.
  const [areSitesOpen, setSitesOpen] = useState(false)
  const isScrolled = useIsScrolled()
  // On the landing page a bare `#features` stays on the page; from elsewhere, such as `/download`,
  // the link becomes `/landing#features`.
  const isOnLanding = useLocation().pathname === '/landing'
  // Matches where the entry links lead: the main site's to the `app` host, a regional site's to
  // its own origin.
  useConnectionAhead(siteKey === 'main' ? siteOrigin('app') : location.origin)

  const texts = LandingNavTexts[locale]
  const { wide, folded } = fitting[siteKey === 'main' ? 'main' : 'regional']
  const links = [
    ...anchors.map((anchor) => ({ label: texts[anchor], href: `${isOnLanding ? '' : '/landing'}#${anchor}` })),
    { label: texts.download, href: '/download' },
    { label: texts.docs, href: docsHref },
  ]
  // Handed to the links of the folded menu and to the switcher in both forms, since the bar itself
  // can stay mounted while the page below it changes.
  const closeAll = () => {
    setMenuOpen(false)
    setSitesOpen(false)
  }
  // Falsy on the main site, and also on a regional one whose page passes no handler; then no
  // language choice is drawn. Otherwise it is the complete set of props for both selects.
  const languages = siteKey !== 'main' && onLocaleChange && { siteKey, locale, onLocaleChange }
  // A function because the button is drawn twice with different classes, once in the row and once
  // in the folded menu; both toggle the same state.
  const sites = (look: string) =>
    hasOtherSites && (
      <ControlButton
        aria-label={texts.sites}
        aria-haspopup="menu"
        aria-expanded={areSitesOpen}
        onClick={() => setSitesOpen(!areSitesOpen)}
        className={look}
      >
        <GlobeSimpleIcon aria-hidden className="size-4" />
        {texts.sites}
        <CaretDownIcon aria-hidden className={cn('size-3 transition-transform', areSitesOpen && 'rotate-180')} />
      </ControlButton>
    )

  // The folded menu stays in the document while closed, so that its height can be animated between
  // `0fr` and `1fr`. `inert` keeps its links out of reach of the keyboard and of screen readers
  // meanwhile. An open menu makes the bar opaque; otherwise its background depends on the scroll
  // state. On narrow screens `MainEntry` also stands beside the menu button, so the main action is
  // there without unfolding anything.
  return (
    <header
      className={cn(
        'fixed inset-x-0 top-0 z-40 border-b backdrop-blur-sm transition-[translate,background-color,box-shadow] duration-500',
        'motion-safe:starting:-translate-y-full',
        isMenuOpen ? 'bg-background shadow-md' : isScrolled ? 'bg-background/97 shadow-md' : 'bg-background/90',
      )}
    >
      <div className={cn(siteWidth, 'flex h-14 items-center gap-5')}>
        <SiteLink href="/landing" className="focus-ring min-w-0 rounded-skeleton">
          <BrandMark variant="compact" showName name={brandName} className="max-w-full" nameClassName="text-base" />
        </SiteLink>
        <nav aria-label="Zelmora" className={cn('flex-1 items-center gap-4 whitespace-nowrap', wide)}>
          {links.map(({ label, href }) => (
            <SiteLink key={label} href={href} className={quietLink}>
              {label}
            </SiteLink>
          ))}
          <div className="relative">
            {sites(cn(quietLink, 'flex items-center gap-1'))}
            {areSitesOpen && <SiteSwitcherMenu locale={locale} onNavigate={closeAll} />}
          </div>
        </nav>
        <div className="ml-auto flex shrink-0 items-center gap-1.5">
          {languages && (
            <div className="max-sm:hidden">
              <RegionalLanguageSelect {...languages} />
            </div>
          )}
          {sourceRepository && (
            <Button asChild variant="ghost" className="px-2">
              <a href={sourceRepository} target="_blank" rel="noopener noreferrer" aria-label="GitHub">
                <GithubLogoIcon aria-hidden />
                {siteKey === 'main' && <span className="max-xl:hidden">GitHub</span>}
              </a>
            </Button>
          )}
          <EntryButtons siteKey={siteKey} locale={locale} className={cn('items-center gap-1.5', wide)} />
          <MainEntry siteKey={siteKey} locale={locale} className={cn('px-2.5', folded)} />
          <Button
            lang="en"
            variant="ghost"
            size="icon"
            aria-label={isMenuOpen ? 'Close navigation' : 'Open navigation'}
            aria-expanded={isMenuOpen}
            onClick={() => setMenuOpen(!isMenuOpen)}
            className={cn('-mr-2', folded)}
          >
            {isMenuOpen ? <XIcon aria-hidden className="size-5" /> : <ListIcon aria-hidden className="size-5" />}
          </Button>
        </div>
      </div>
      <div
        inert={!isMenuOpen}
        className={cn(
          'grid transition-[grid-template-rows,opacity,visibility] duration-200',
          isMenuOpen ? 'grid-rows-[1fr]' : 'invisible grid-rows-[0fr] opacity-0',
          folded,
        )}
      >
        <div className="min-h-0 overflow-hidden">
          <div className={cn(siteWidth, 'grid max-h-[calc(100dvh-3.5rem)] gap-1 overflow-y-auto border-t py-3')}>
            {languages && <RegionalLanguageSelect {...languages} mobile />}
            {sites(cn(foldedLink, 'w-full'))}
            {areSitesOpen && <SiteSwitcherMenu mobile locale={locale} onNavigate={closeAll} />}
            {links.map(({ label, href }) => (
              <SiteLink key={label} href={href} onClick={closeAll} className={foldedLink}>
                {label}
              </SiteLink>
            ))}
            <EntryButtons siteKey={siteKey} locale={locale} className="grid gap-2 pt-2" onNavigate={closeAll} />
          </div>
        </div>
      </div>
    </header>
  )
}

/**
 * Declared below the component that uses them, which works because they are read when it renders,
 * after the whole module has run. Reading them at the top level further up would throw.
 */
const quietLink = 'focus-ring rounded-skeleton text-muted-foreground text-sm hover:text-foreground'
/**
 * The minimum height makes each entry of the folded menu a larger target for a finger than the
 * text alone would be.
 */
const foldedLink = 'focus-ring flex min-h-11 items-center gap-2 rounded-skeleton text-base'
