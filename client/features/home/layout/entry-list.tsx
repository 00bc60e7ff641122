/*
 * Lists layout entries with a switch to show or hide each one and two buttons to move it. The
 * order and visibility belong to the parent: a press calls onToggle or onMove, and the new entries
 * come back as props. The only state kept here is the last move, from which the focus and the
 * spoken position are worked out after the list has been drawn again.
 */
import { ArrowDownIcon } from '@phosphor-icons/react/ArrowDown'
import { ArrowUpIcon } from '@phosphor-icons/react/ArrowUp'
import { EyeIcon } from '@phosphor-icons/react/Eye'
import { EyeSlashIcon } from '@phosphor-icons/react/EyeSlash'
import { useLayoutEffect, useRef, useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { Switch } from '#client/ui/switch.tsx'
import { alwaysVisibleSectionId } from '#domain/dashboard/catalogue.ts'
import type { DashboardLayoutEntry } from '#domain/dashboard/layout.ts'

export const listHead =
  'flex h-table-head items-center border-b bg-sidebar px-table-cell-x text-muted-foreground text-xs'

interface EntryListProps {
  title: string
  entries: readonly DashboardLayoutEntry[]
  labelOf: (id: string) => string
  /** The one that was changed last. */
  touched: string
  onToggle: (id: string) => void
  onMove: (id: string, by: -1 | 1) => void
}

/** What can be shown and moved. Whoever moves by keyboard stays with the row, and hears where it stands now. */
export function EntryList({ title, entries, labelOf, touched, onToggle, onMove }: EntryListProps) {
  const list = useRef<HTMLUListElement>(null)
  // A new object for each press, so the focus effect runs again even when the same row moves the
  // same way twice.
  const [moved, setMoved] = useState<{ id: string; by: -1 | 1 }>()
  // Read from the current entries, so it is the position after the move. It is -1 before the first
  // move or when the moved entry has left the list, and then nothing is focused or announced.
  const place = entries.findIndex(({ id }) => id === moved?.id)

  // At the end of the list the pressed button is off, and the other one leads back.
  useLayoutEffect(() => {
    // The rows are the direct children of the list in the order of the entries, so the place
    // doubles as the index of the row. A place of -1 finds no child and ends in an empty list of
    // buttons.
    const buttons = list.current?.children[place]?.querySelectorAll<HTMLButtonElement>('[data-move]') ?? []
    // Within a row the up button comes first and the down button second; swapping them in EntryRow
    // would send the focus to the wrong one.
    const [pressed, other] = moved?.by === 1 ? [buttons[1], buttons[0]] : [buttons[0], buttons[1]]
    // With three rows, moving the second one up puts it at place 0, where its up button is
    // disabled. The focus then goes to its down button.
    const next = pressed?.matches(':disabled, [aria-disabled=true]') ? other : pressed
    // The focus ring is asked for only if the button already shows one at this moment, so a mouse
    // press does not bring one up.
    next?.focus({ focusVisible: next.matches(':focus-visible') } as FocusOptions)
  }, [place, moved])

  // Notes the move before telling the parent, so the effect knows which row and which direction to
  // follow.
  const move = (id: string, by: -1 | 1) => {
    setMoved({ id, by })
    onMove(id, by)
  }
  return (
    <section aria-label={title}>
      <h2 className={listHead}>{title}</h2>
      <ul ref={list}>
        {entries.map((entry, at) => (
          <EntryRow
            key={entry.id}
            entry={entry}
            label={labelOf(entry.id)}
            isTouched={entry.id === touched}
            isFirst={at === 0}
            isLast={at === entries.length - 1}
            onToggle={() => onToggle(entry.id)}
            onMove={(by) => move(entry.id, by)}
          />
        ))}
      </ul>
      <p aria-live="polite" className="sr-only">
        {moved && place >= 0 && `${labelOf(moved.id)}：第 ${place + 1} 项，共 ${entries.length} 项`}
      </p>
    </section>
  )
}

interface EntryRowProps {
  entry: DashboardLayoutEntry
  label: string
  isTouched: boolean
  isFirst: boolean
  isLast: boolean
  onToggle: () => void
  onMove: (by: -1 | 1) => void
}

function EntryRow({ entry: { id, visible }, label, isTouched, isFirst, isLast, onToggle, onMove }: EntryRowProps) {
  // This one section holds the way into the editor. If it could be hidden, the button to bring it
  // back would go with it. It can still be moved.
  const isFixed = id === alwaysVisibleSectionId
  // The fixed section reads as shown even if its stored entry says otherwise, so the switch, the
  // icon and the text agree.
  const isShown = visible || isFixed
  const VisibilityIcon = isShown ? EyeIcon : EyeSlashIcon
  return (
    <li
      className={cn(
        'flex min-h-table-row items-center gap-2.5 border-b pr-1.5 pl-table-cell-x text-sm',
        isTouched && 'bg-primary/6',
      )}
    >
      <Switch aria-label={label} checked={isShown} disabled={isFixed} onCheckedChange={onToggle} />
      <VisibilityIcon aria-hidden className="size-icon shrink-0 text-muted-foreground" />
      <span className={cn('min-w-0 flex-1 truncate', !isShown && 'text-muted-foreground')}>
        {label}
        {isFixed && <span className="text-muted-foreground text-xs">（自定义入口所在区块，不可隐藏）</span>}
      </span>
      <span className="flex shrink-0">
        <MoveButton label={`上移${label}`} icon={ArrowUpIcon} isOff={isFirst} onPress={() => onMove(-1)} />
        <MoveButton label={`下移${label}`} icon={ArrowDownIcon} isOff={isLast} onPress={() => onMove(1)} />
      </span>
    </li>
  )
}

interface MoveButtonProps {
  label: string
  icon: typeof ArrowUpIcon
  /**
   * True at the end of the list that the button points to: the first row can't go up, the last
   * can't go down.
   */
  isOff: boolean
  onPress: () => void
}

const MoveButton = ({ label, icon: MoveIcon, isOff, onPress }: MoveButtonProps) => (
  <Button
    type="button"
    variant="ghost"
    size="icon-sm"
    data-move
    aria-label={label}
    disabled={isOff}
    className="text-muted-foreground"
    onClick={onPress}
  >
    <MoveIcon aria-hidden />
  </Button>
)
