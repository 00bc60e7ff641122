import type { ReactNode } from 'react'
import { Link } from 'react-router'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Asked, ListState } from '#client/ui/list-state.tsx'
import { Skeleton } from '#client/ui/skeleton.tsx'

/** To the page that has all of them, or to the rest of the list in its place. */
export type WayToAll = { to: string } | { onUnfold: () => void }

interface OwnListProps<Item> {
  title: string
  /** What the list holds: "工资条". */
  what: string
  list: Asked<readonly Item[]>
  isUnfolded: boolean
  toAll: WayToAll
  /** What stands there while there is none. */
  empty: ReactNode
  /** At the right end of the head. */
  aside?: ReactNode
  children: (item: Item, place: number) => ReactNode
}

const shownAtFirst = 3

/** The newest few of what belongs to somebody, and the way to the others. */
export function OwnList<Item>(props: OwnListProps<Item>) {
  const { title, what, list, isUnfolded, toAll, empty, aside, children } = props
  return (
    <Card>
      <CardBar title={title}>{aside}</CardBar>
      <ListState list={list} what={what} loading={<Skeleton className="m-3 h-32" />}>
        {(items) =>
          items.length === 0 ? (
            <div className="grid gap-1 px-6 py-6 text-balance text-center text-muted-foreground text-sm">{empty}</div>
          ) : (
            <>
              <ul className="divide-y">{items.slice(0, isUnfolded ? items.length : shownAtFirst).map(children)}</ul>
              <ShowAll toAll={toAll} isAllShown={isUnfolded || items.length <= shownAtFirst} />
            </>
          )
        }
      </ListState>
    </Card>
  )
}

const look = 'h-12 w-full rounded-none border-t font-normal text-primary'

const ShowAll = ({ toAll, isAllShown }: { toAll: WayToAll; isAllShown: boolean }) =>
  'to' in toAll ? (
    <Button asChild variant="ghost" className={look}>
      <Link to={toAll.to}>查看全部</Link>
    </Button>
  ) : (
    !isAllShown && (
      <Button type="button" variant="ghost" className={look} onClick={toAll.onUnfold}>
        查看全部
      </Button>
    )
  )
