/*
 * Shows the product's entrances, the website, the app, the help centre and the API, as a row of
 * links with their hosts. Whether it appears at all, and whether it mentions the www address,
 * depends on the configured SiteHosts. Being signed in changes one label and no address, since the
 * links come from the shared site-links helpers.
 */
import { SiteHosts } from '#client/core/sites.ts'
import { docsUrl, siteOrigin, siteUrl } from '#client/shell/site-links.ts'
import { cn } from '#client/ui/cn.ts'
import { siteWidth } from '../site-frame.tsx'
import { SiteLink } from '../site-link.tsx'

/**
 * The host keeps a port that isn't the scheme's default: 3000 over http is shown, 443 over https
 * is not. The URL constructor throws on an origin without a scheme, so callers check the
 * configuration first where a host may be absent.
 */
const hostOf = (name: keyof typeof SiteHosts) => new URL(siteOrigin(name)).host

/** The addresses of a product that has several. */
export function DomainSwitchboard({ isSignedIn }: { isSignedIn: boolean }) {
  // Has to come before the list, which parses the website's origin. An installation without a
  // separate website shows no switchboard, and MainBody can mount it without asking.
  if (!SiteHosts.website.origin) return null
  // The name is the React key and what a screen reader says; label and host are hidden from it, so
  // the spoken name stays the same whether or not somebody is signed in. The API's link leads to
  // its health path, though only the host is shown.
  const entrances = [
    { name: 'Zelmora 官网', label: '官网', host: hostOf('website'), href: siteUrl('website') },
    { name: 'Zelmora 应用', label: isSignedIn ? '进入应用' : '产品应用', host: hostOf('app'), href: siteUrl('app') },
    { name: 'Zelmora 帮助中心', label: '帮助中心', host: hostOf('docs'), href: docsUrl() },
    { name: 'Zelmora API', label: 'API', host: hostOf('api'), href: siteUrl('api', '/health') },
  ]
  // The lines between the cells are the list's own background showing through one-pixel gaps. Four
  // entrances fill the grid at both widths, as two rows of two or one of four; an odd number would
  // leave a bare cell in the border's colour.
  return (
    <section aria-labelledby="entrances-title" className="border-t bg-sidebar py-8">
      <div className={cn(siteWidth, 'grid gap-x-14 gap-y-5 lg:grid-cols-[20rem_minmax(0,1fr)]')}>
        <div className="grid content-start gap-0.5">
          <p className="text-muted-foreground text-xs">Zelmora 产品入口</p>
          <h2 id="entrances-title" className="font-semibold text-lg">
            Zelmora 统一入口
          </h2>
        </div>
        <div className="grid grid-cols-1 gap-3">
          <ul className="grid grid-cols-2 gap-px overflow-hidden rounded-card border bg-border md:grid-cols-4">
            {entrances.map(({ name, label, host, href }) => (
              <li key={name} className="relative min-w-0 bg-card">
                <SiteLink href={href} className="focus-ring -outline-offset-2 grid px-4 py-2.5 hover:bg-accent">
                  <span className="sr-only">{name}</span>
                  <span aria-hidden className="font-medium text-sm">
                    {label}
                  </span>
                  <span aria-hidden className="truncate text-muted-foreground text-xs">
                    {host}
                  </span>
                </SiteLink>
              </li>
            ))}
          </ul>
          <p className="text-muted-foreground text-xs">
            官网、兼容地址、产品应用、帮助中心和 API 遵循同一套产品约定，登录和进入工作区始终在产品应用中完成。
          </p>
          <p className="flex flex-wrap gap-x-4 text-muted-foreground text-xs">
            {SiteHosts.www.hostname && (
              <span>
                <code>{hostOf('www')}</code> 仅为官网兼容跳转，不应写入新链接。
              </span>
            )}
            <a
              href={docsUrl('/quickstart/regional-access.html')}
              className="focus-ring rounded-skeleton text-primary hover:underline"
            >
              其他独立服务与历史入口
            </a>
          </p>
        </div>
      </div>
    </section>
  )
}
