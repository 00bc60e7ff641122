import { Link } from 'react-router'
import { cn } from '#client/ui/cn.ts'

const sections = { partners: '业务伙伴', transactions: '交易往来', evidence: '业务资料' } as const
export type Section = keyof typeof sections

export function sectionIn(parameters: URLSearchParams): Section {
  const named = parameters.get('section') ?? ''
  return Object.hasOwn(sections, named) ? (named as Section) : 'partners'
}

const addressOf = (section: string, context: string | undefined) =>
  `/related-party-compliance?${new URLSearchParams({ section, ...(context && { context }) })}`

export const SectionLinks = ({ current, context }: { current: Section; context: string | undefined }) => (
  <nav aria-label="业务资料视图" className="flex gap-1">
    {Object.entries(sections).map(([section, label]) => (
      <Link
        key={section}
        to={addressOf(section, context)}
        aria-current={section === current ? 'page' : undefined}
        className={cn(
          'focus-ring rounded-button px-2.5 py-1.5 text-body text-muted-foreground',
          'hover:bg-accent hover:text-accent-foreground',
          'aria-[current]:bg-accent aria-[current]:font-medium aria-[current]:text-accent-foreground',
        )}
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
