import type { ReactNode } from 'react'
import type { Piece } from '#domain/paper/words.ts'
import { cn } from './cn.ts'

/** The ground that papers lie on. It scrolls by itself where its frame is lower than they are. */
export const Desk = ({ children }: { children: ReactNode }) => (
  <div data-slot="desk" className="grid min-h-0 auto-rows-max gap-4 overflow-y-auto bg-muted px-6 py-5 max-md:px-0">
    {children}
  </div>
)

/** As a `ref`, for what has just been filled or added. Only the desk moves, never the page with the fields. */
function bringIntoView(element: HTMLElement | null) {
  const desk = element?.closest('[data-slot=desk]')
  if (!element || !desk) return
  const [own, frame] = [element.getBoundingClientRect(), desk.getBoundingClientRect()]
  if (own.top < frame.top || own.bottom > frame.bottom) desk.scrollTop += own.top - frame.top - frame.height / 2
}

/** What was typed stands out, what is missing is a line to fill. */
const Blank = ({ label, value, isCurrent }: { label: string; value: string; isCurrent: boolean }) => (
  <span
    ref={isCurrent ? bringIntoView : undefined}
    className={cn(
      'rounded-xs',
      value ? 'bg-primary/8' : 'mx-0.5 border-input border-b px-2 text-muted-foreground text-xs',
      isCurrent && 'outline-2 outline-primary',
    )}
  >
    {value || label}
  </span>
)

/** A tab parts a line into columns. */
function columnsIn(line: readonly Piece[]): Piece[][] {
  const columns: Piece[][] = [[]]
  for (const piece of line) {
    const [first = '', ...more] = typeof piece === 'string' ? piece.split('\t') : [piece]
    columns.at(-1)?.push(first)
    for (const text of more) columns.push([text])
  }
  return columns
}

const marks = [
  { mark: '# ', className: 'mb-2 text-center font-semibold text-xl tracking-widest' },
  { mark: '## ', className: 'mt-3 font-semibold' },
]

interface LineProps {
  line: readonly Piece[]
  current: string | undefined
}

function Line({ line, current }: LineProps) {
  const [opening = '', ...rest] = line
  const look = marks.find(({ mark }) => typeof opening === 'string' && opening.startsWith(mark))
  const pieces = look ? [String(opening).slice(look.mark.length), ...rest] : line
  const columns = columnsIn(pieces)
  const show = (column: readonly Piece[]) =>
    column.map((piece, place) => {
      if (typeof piece === 'string') return piece
      // biome-ignore lint/suspicious/noArrayIndexKey: a value may stand in a line twice
      return <Blank key={place} {...piece} isCurrent={piece.name === current} />
    })
  if (columns.length > 1)
    return (
      <div className="grid auto-cols-fr grid-flow-col gap-x-4">
        {columns.map((column, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: columns have nothing but their place
          <p key={place}>{show(column)}</p>
        ))}
      </div>
    )
  const Tag = look ? (look.mark === '# ' ? 'h2' : 'h3') : 'p'
  const isCurrent = look && current && String(opening).endsWith(`　${current}`)
  return (
    <Tag ref={isCurrent ? bringIntoView : undefined} className={cn('min-h-[0.9lh]', look?.className)}>
      {show(pieces)}
    </Tag>
  )
}

interface PaperProps {
  label: string
  lines: readonly (readonly Piece[])[]
  /** The value whose field has the focus, or the clause that was just added. */
  current?: string | undefined
}

/** What will be printed, much as it will be printed: white also in the dark theme. */
export const Paper = ({ label, lines, current }: PaperProps) => (
  <article
    aria-label={label}
    className={cn(
      'light mx-auto min-h-[52rem] w-full max-w-[41rem] break-words bg-background px-[9.5%] py-12 text-foreground shadow-md',
      'text-[0.8125rem] leading-[1.9]',
    )}
  >
    {lines.map((line, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: lines have nothing but their place
      <Line key={place} line={line} current={current} />
    ))}
  </article>
)

/** A finished text, its lines marked as papers are. */
export const linesOfPaper = (text: string): Piece[][] => text.split('\n').map((line) => [line])
