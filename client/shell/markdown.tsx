import type { ComponentProps } from 'react'
import ReactMarkdown from 'react-markdown'
import { Link } from 'react-router'
import remarkGfm from 'remark-gfm'
import { apiUrl } from '#client/core/settings.ts'
import { ExternalLink } from './external-link.tsx'
import { docsUrl } from './site-links.ts'

const plugins = [remarkGfm]

function TextLink({ href = '', children }: ComponentProps<'a'>) {
  const look = 'text-primary underline underline-offset-4'
  if (/^\/\w+\/[\w-]+\.html$/.test(href)) {
    return (
      <ExternalLink href={docsUrl(href)} className={look}>
        {children}
      </ExternalLink>
    )
  }
  if (/^\/api\//.test(href)) {
    // Files that the service hands out to everybody.
    return (
      <a href={apiUrl(href)} download className={look}>
        {children}
      </a>
    )
  }
  if (/^\/(?!\/)/.test(href)) {
    return (
      <Link to={href} className={look}>
        {children}
      </Link>
    )
  }
  const place = siteOf(href)
  return (
    <ExternalLink href={href} className={look}>
      {children}
      {place && children !== href && <span className="text-muted-foreground">（{place}）</span>}
    </ExternalLink>
  )
}

/** Where a link leads, whatever its words promise. */
function siteOf(href: string): string {
  if (!URL.canParse(href)) return ''
  const { host, pathname } = new URL(href)
  return host || pathname
}

/** An image's address could carry out what stands in the text: only its words are shown. */
const parts = { a: TextLink, img: ({ alt }: ComponentProps<'img'>) => <span>{alt}</span> }
const partsWithoutLinks = { ...parts, a: ({ children }: ComponentProps<'a'>) => children }

interface MarkdownProps {
  /** Shows only the words of links. */
  hasPlainLinks?: boolean
  children: string
}

/** Text with headings, lists and tables, as models and legal pages write it. */
export const Markdown = ({ hasPlainLinks = false, children }: MarkdownProps) => (
  <div className="markdown">
    <ReactMarkdown remarkPlugins={plugins} components={hasPlainLinks ? partsWithoutLinks : parts}>
      {children}
    </ReactMarkdown>
  </div>
)
