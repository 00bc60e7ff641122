import type { ComponentProps } from 'react'
import { Link } from 'react-router'

/** Leads to a page of the client without loading it anew, and to everything else as browsers do. */
export const SiteLink = ({ href = '', ...props }: ComponentProps<'a'>) =>
  href.startsWith('/') ? <Link to={href} {...props} /> : <a href={href} {...props} />
