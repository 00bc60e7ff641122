import type { ComponentProps, MouseEvent } from 'react'
import { Link } from 'react-router'
import { rememberPlace } from './scroll-places.ts'

/** Leads to a page of the client without loading it anew, and to everything else as browsers do. */
export function SiteLink({ href = '', onClick, ...props }: ComponentProps<'a'>) {
  if (!href.startsWith('/')) return <a href={href} onClick={onClick} {...props} />
  const follow = (event: MouseEvent<HTMLAnchorElement>) => {
    rememberPlace()
    onClick?.(event)
  }
  return <Link to={href} onClick={follow} {...props} />
}
