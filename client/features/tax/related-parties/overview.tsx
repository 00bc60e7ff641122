/*
 * Keeps the page's section in the query string, so that a reload or a shared address opens the
 * same view. SectionLinks writes the section parameter and sectionIn reads it back, both from the
 * one table of sections. Fact stands apart: a label and value pair for use inside a description
 * list.
 */
import { Link } from 'react-router'
import { cn } from '#client/ui/cn.ts'
import { sectionLook, sectionsRow } from '#client/ui/tabs.tsx'

/**
 * The keys go into addresses, so renaming one makes saved addresses fall back to partners. Their
 * order is the order of the links.
 */
const sections = { partners: '业务伙伴', transactions: '交易往来', evidence: '业务资料' } as const
export type Section = keyof typeof sections

export function sectionIn(parameters: URLSearchParams): Section {
  const named = parameters.get('section') ?? ''
  // Own keys only: ?section=toString gives partners, where the in operator would have let the
  // inherited name through.
  return Object.hasOwn(sections, named) ? (named as Section) : 'partners'
}

/**
 * An undefined or empty context is left out: for evidence without one the query is just
 * section=evidence.
 */
const addressOf = (section: string, context: string | undefined) =>
  `/related-party-compliance?${new URLSearchParams({ section, ...(context && { context }) })}`

export const SectionLinks = ({ current, context }: { current: Section; context: string | undefined }) => (
  <nav aria-label="业务资料视图" className={sectionsRow}>
    {Object.entries(sections).map(([section, label]) => (
      <Link
        key={section}
        to={addressOf(section, context)}
        aria-current={section === current ? 'page' : undefined}
        data-state={section === current ? 'active' : undefined}
        className={sectionLook}
      >
        {label}
      </Link>
    ))}
  </nav>
)

interface FactProps {
  label: string
  value: string | number
  note?: string
  isEmphasised?: boolean
}

export const Fact = ({ label, value, note, isEmphasised = false }: FactProps) => (
  <div className="flex flex-wrap items-baseline gap-x-1.5">
    <dt>{label}</dt>
    <dd className={cn('tabular-nums', isEmphasised && 'font-medium text-foreground')}>{value}</dd>
    {note && <dd>{note}</dd>}
  </div>
)
