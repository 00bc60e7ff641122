/*
 * Warns of maintenance mode and of closed registration, each in a banner of its own, so none, one
 * or both can appear. The caller supplies the list of settings and the wording, and decides
 * whether a banner links to the settings page.
 */
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { Link } from 'react-router'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { type SystemSettingEntry, settingValue } from '#domain/admin/platform/settings.ts'

interface BannerProps {
  tone: 'destructive' | 'warning'
  text: string
  /** What the link to the settings is called, where the banner stands elsewhere. */
  link: string | false
}

/**
 * Keyed by the tones of the banner; a new tone needs an entry here.
 */
const looks = {
  destructive: 'border-destructive/40 bg-destructive/10 text-destructive',
  warning: 'border-warning/40 bg-warning/10 text-warning',
}

/**
 * The status role lets screen readers announce the text without interrupting.
 */
const Banner = ({ tone, text, link }: BannerProps) => (
  <div
    role="status"
    className={cn(
      'flex min-h-10 items-center gap-3 rounded-card border py-1.5 pr-2 pl-table-cell-x text-sm',
      looks[tone],
    )}
  >
    <WarningIcon aria-hidden weight="duotone" className="size-icon shrink-0" />
    <p className="flex-1 font-medium">{text}</p>
    {link && (
      <Button asChild variant="link" size="sm">
        <Link to="/admin/settings">{link}</Link>
      </Button>
    )}
  </div>
)

interface StateBannersProps {
  settings: SystemSettingEntry[] | undefined
  maintenance: string
  registration: string
  /**
   * Left off on the settings page itself, where the link would lead nowhere new. Off makes the
   * link value false, and the button is not drawn.
   */
  hasLinks?: boolean
}

/** What keeps people out at the moment. */
export const StateBanners = ({ settings, maintenance, registration, hasLinks = false }: StateBannersProps) => (
  <>
    {settingValue<unknown>(settings, 'maintenance_mode', false) === true && (
      <Banner tone="destructive" text={maintenance} link={hasLinks && '去关闭'} />
    )}
    {settingValue<unknown>(settings, 'registration_enabled', true) === false && (
      <Banner tone="warning" text={registration} link={hasLinks && '去开启'} />
    )}
  </>
)
