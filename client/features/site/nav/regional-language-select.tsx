/*
 * Renders a labelled native select of the locales that the given regional site lists, in that
 * list's order. It keeps no state of its own: the parent passes the current locale in and gets the
 * picked one through onLocaleChange, so the shown language changes once the parent renders again
 * with it.
 */
import { RegionalSites } from '#client/core/sites.ts'
import { cn } from '#client/ui/cn.ts'
import { NativeSelect } from '#client/ui/native-select.tsx'
import type { RegionalSiteKey, SiteLocale } from '#domain/sites.ts'
import { LanguageLabels } from '../regions/language.ts'

interface RegionalLanguageSelectProps {
  siteKey: RegionalSiteKey
  locale: SiteLocale
  onLocaleChange: (locale: SiteLocale) => void
  /**
   * Adds the visible label and pushes it and the list to opposite ends; the aria-label names the
   * list in both layouts.
   */
  mobile?: boolean
}

/** The browser's own list: it is there with the first paint, and each language is read out in itself. */
export const RegionalLanguageSelect = ({
  siteKey,
  locale,
  onLocaleChange,
  mobile = false,
}: RegionalLanguageSelectProps) => (
  <div lang="zh-CN" className={cn('flex items-center gap-3 text-sm', mobile && 'justify-between')}>
    {mobile && <span aria-hidden>语言</span>}
    <NativeSelect
      aria-label="语言"
      data-testid="regional-language-switcher"
      value={locale}
      onChange={({ target }) => onLocaleChange(target.value as SiteLocale)}
    >
      {RegionalSites[siteKey].locales.map((code) => (
        <option key={code} value={code} lang={code}>
          {LanguageLabels[code]}
        </option>
      ))}
    </NativeSelect>
  </div>
)
