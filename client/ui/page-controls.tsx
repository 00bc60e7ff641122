import { CaretLeftIcon } from '@phosphor-icons/react/CaretLeft'
import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import type { ComponentProps, MouseEvent } from 'react'
import { Button } from './button.tsx'
import { cn } from './cn.ts'

const mostNumbers = 9

/** The pages to number: all of them, or the first, the last and those around the present one, with gaps. */
function numberedPages(page: number, pages: number): (number | 'gap')[] {
  const all = Array.from({ length: pages }, (_, index) => index + 1)
  if (pages <= mostNumbers) return all
  const start = Math.min(Math.max(page - 2, 3), pages - 6)
  const shown = all.filter((number) => number === 1 || number === pages || (number >= start && number < start + 5))
  return shown.flatMap((number, index) => (number - (shown[index - 1] ?? 0) > 1 ? ['gap' as const, number] : [number]))
}

interface PageLinkProps extends Omit<ComponentProps<typeof Button>, 'onClick'> {
  href: string
  onPress: () => void
}

/** A real link, so that a page can be opened in a new window; a plain press changes the list in place. */
function PageLink({ href, onPress, children, 'aria-label': label, 'aria-current': current, ...look }: PageLinkProps) {
  const press = (event: MouseEvent) => {
    if (event.metaKey || event.ctrlKey || event.shiftKey) return
    event.preventDefault()
    onPress()
  }
  return (
    <Button asChild variant="ghost" size="icon-sm" {...look}>
      <a href={href} aria-label={label} aria-current={current} onClick={press}>
        {children}
      </a>
    </Button>
  )
}

interface PageControlsProps extends Omit<ComponentProps<'nav'>, 'children'> {
  /** The navigation's accessible name, such as "凭证列表页码". */
  label: string
  page: number
  pages: number
  onPageChange: (page: number) => void
  /** Where a page's link leads when it is opened in a new window. */
  hrefFor?: (page: number) => string
}

export function PageControls({
  label,
  page,
  pages,
  onPageChange,
  hrefFor = (target) => `?page=${target}`,
  className,
  ...props
}: PageControlsProps) {
  const linkTo = (target: number) => ({ href: hrefFor(target), onPress: () => onPageChange(target) })
  return (
    <nav aria-label={label} className={cn('flex items-center justify-center gap-1', className)} {...props}>
      <PageLink {...linkTo(page - 1)} disabled={page <= 1} aria-label="上一页">
        <CaretLeftIcon aria-hidden />
      </PageLink>
      <span className="px-2 text-sm tabular-nums md:hidden">
        第 {page} / {pages} 页
      </span>
      <ol className="hidden items-center gap-1 md:flex">
        {numberedPages(page, pages).map((entry, index, entries) =>
          entry === 'gap' ? (
            <li key={`gap-after-${entries[index - 1]}`} aria-hidden className="w-6 text-center text-muted-foreground">
              …
            </li>
          ) : (
            <li key={entry}>
              <PageLink
                {...linkTo(entry)}
                variant={entry === page ? 'secondary' : 'ghost'}
                className="w-auto min-w-(--size-button-icon-small) px-1.5 tabular-nums"
                aria-label={`第 ${entry} 页`}
                aria-current={entry === page ? 'page' : undefined}
              >
                {entry}
              </PageLink>
            </li>
          ),
        )}
      </ol>
      <PageLink {...linkTo(page + 1)} disabled={page >= pages} aria-label="下一页">
        <CaretRightIcon aria-hidden />
      </PageLink>
    </nav>
  )
}
