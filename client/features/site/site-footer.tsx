/*
 * Builds the footer of public pages in two layers. SiteFooter is the layout: brand and
 * description, link columns, and a bottom row for rights and notes, all passed in by the caller.
 * MainFooter fills it with the main site's links, the operator's name and mail addresses from the
 * settings, and the filing number for the platform in use. Settings may be empty: a link without
 * an address disappears, and a column disappears with its last link.
 */
import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { HeadsetIcon } from '@phosphor-icons/react/Headset'
import { MapPinIcon } from '@phosphor-icons/react/MapPin'
import type { ReactNode } from 'react'
import { useLocation } from 'react-router'
import { detectPlatform } from '#client/core/platform/platform.ts'
import { icpFilings, operator } from '#client/core/settings.ts'
import { BrandMark } from '#client/shell/brand-mark.tsx'
import { docsUrl } from '#client/shell/site-links.ts'
import { cn } from '#client/ui/cn.ts'
import { siteWidth } from './site-frame.tsx'
import { SiteLink } from './site-link.tsx'

/**
 * Shared by the column links and the filing number's link, so both get the same focus ring and
 * hover colour.
 */
const look = 'focus-ring rounded-skeleton hover:text-foreground'

export interface FooterColumn {
  /**
   * Also the React key of the column, so titles within one footer must differ; the same holds for
   * labels within a column.
   */
  title: string
  /** A link without an address is left out: not every operator has set one. */
  links: readonly { label: string; href: string; icon?: ReactNode }[]
}

interface SiteFooterProps {
  brandName?: string
  description: string
  /**
   * From the md width up the grid has four tracks, one for the brand and three for columns; a
   * fourth column would wrap into a second row.
   */
  columns: readonly FooterColumn[]
  /**
   * Stands at the start of the bottom row, with the children at its other end.
   */
  rights: ReactNode
  children: ReactNode
}

/**
 * An empty address stays an empty string instead of turning into a bare "mailto:", so that
 * SiteFooter can recognise the link and leave it out.
 */
export const mailTo = (address: string): string => address && `mailto:${address}`

/** Ends a public page with the double line under a closed account. */
export const SiteFooter = ({ brandName, description, columns, rights, children }: SiteFooterProps) => (
  <footer className="border-t">
    <div className={cn(siteWidth, 'grid grid-cols-2 gap-x-8 gap-y-8 py-10 md:grid-cols-[minmax(0,2fr)_1fr_1fr_1fr]')}>
      <div className="col-span-2 grid content-start gap-2.5 md:col-span-1">
        <BrandMark variant="compact" showName name={brandName} nameClassName="text-base" />
        <p className="max-w-sm text-pretty text-muted-foreground text-sm leading-relaxed">{description}</p>
      </div>
      {columns.map(({ title, links }) => {
        // Filtered before the column is drawn, since the heading depends on the result: with
        // neither mail address set, the company column would have no links and its heading is not
        // rendered either.
        const known = links.filter(({ href }) => href !== '')
        return (
          known.length > 0 && (
            <div key={title} className="grid content-start justify-items-start gap-2.5 text-muted-foreground text-sm">
              <h2 className="font-semibold text-foreground">{title}</h2>
              {known.map(({ label, href, icon }) => (
                <SiteLink key={label} href={href} className={cn(look, icon && 'flex items-center gap-1.5')}>
                  {icon}
                  {label}
                </SiteLink>
              ))}
            </div>
          )
        )
      })}
    </div>
    <div className={cn(siteWidth, 'pb-8')}>
      <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-2 border-foreground/60 border-t-3 border-double pt-4 text-muted-foreground text-xs">
        <div>{rights}</div>
        <div className="flex gap-4">{children}</div>
      </div>
    </div>
  </footer>
)

function FilingNumber() {
  // The same settings object holds the numbers, keyed by the platform's kind, and the regulator's
  // address. Without a number nothing is shown, and without an address the number is plain text.
  const number = icpFilings[detectPlatform().icpFilingKind]
  if (!number) return null
  const { regulatorUrl } = icpFilings
  if (!regulatorUrl) return <p>{number}</p>
  return (
    <p>
      <a href={regulatorUrl} target="_blank" rel="noopener noreferrer" className={look}>
        {number}
      </a>
    </p>
  )
}

/** The footer of all public pages but those of regional sites. */
export function MainFooter() {
  // On the landing page the bare hash makes SiteLink render an ordinary anchor, so the browser
  // jumps within the page. Elsewhere the full path goes through the router and leads to the
  // landing page first.
  const isOnLanding = useLocation().pathname === '/landing'
  // Built inside the component because the first link depends on the current path.
  const columns: FooterColumn[] = [
    {
      title: '产品',
      links: [
        { label: '功能介绍', href: isOnLanding ? '#features' : '/landing#features' },
        { label: '帮助文档', href: docsUrl() },
        { label: '下载 App', href: '/download', icon: <DownloadSimpleIcon aria-hidden /> },
        { label: '小微企业智能记账', href: '/small-business-accounting' },
      ],
    },
    {
      title: '公司',
      links: [
        { label: '联系我们', href: mailTo(operator.contactMail) },
        { label: '商务合作', href: mailTo(operator.salesMail) },
      ],
    },
    {
      title: '法律',
      links: [
        { label: '服务条款', href: docsUrl('/legal/terms.html') },
        { label: '隐私政策', href: docsUrl('/legal/privacy.html') },
        { label: '隐私与 AI 数据控制', href: docsUrl('/legal/privacy-controls.html') },
        { label: '数据安全说明', href: docsUrl('/legal/data-security.html') },
      ],
    },
  ]
  // No brandName is passed here; a caller with a brand of its own can set one.
  return (
    <SiteFooter
      description="面向中国内地中小企业的 AI 财法务平台：智能记账、税务合规、合同审查和审计留痕。"
      columns={columns}
      rights={
        <>
          <p>© 2026 {operator.name || 'Zelmora'} 保留所有权利。</p>
          <FilingNumber />
        </>
      }
    >
      <span className="flex items-center gap-1">
        <MapPinIcon aria-hidden />
        中国大陆
      </span>
      <span className="flex items-center gap-1">
        <HeadsetIcon aria-hidden />
        7x24 服务
      </span>
    </SiteFooter>
  )
}
