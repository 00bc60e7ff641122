import { Activity, type ReactNode, useMemo, useState } from 'react'
import { createPath, type Location, useLocation } from 'react-router'
import { FrozenRouter } from '../tabs/frozen-router.tsx'
import { TabContextProvider, useTabContext } from '../tabs/tab-context.ts'

interface MenuWithToolsProps {
  menu: ReactNode
  titleOf: (tab: string) => string
  /** Draws what `tab` names in the address; whoever has finished there says so by `done`. */
  children: (tab: string, done: () => void) => ReactNode
}

interface Tools {
  open: string
  places: Readonly<Record<string, Location>>
  /** Goes as soon as it is no longer in sight. */
  finished?: string
}

const tabOf = ({ search }: Location): string => new URLSearchParams(search).get('tab') ?? ''

function followed(tools: Tools, location: Location): Tools {
  const open = tabOf(location)
  const { finished, places } = tools
  const kept = Object.entries(places).filter(([tab]) => tab !== finished || tab === open)
  return { open, places: { ...Object.fromEntries(kept), ...(open && { [open]: location }) } }
}

/** The tools that were opened from a menu stay behind it, with what was typed in them. */
export function MenuWithTools({ menu, titleOf, children }: MenuWithToolsProps) {
  const location = useLocation()
  const [seen, setSeen] = useState<Location>()
  const [tools, setTools] = useState<Tools>({ open: '', places: {} })
  const isOver = tools.finished !== undefined && tools.finished !== tools.open
  if (seen !== location || isOver) {
    setSeen(location)
    setTools(followed(tools, location))
  }
  return (
    <>
      <Pane isOpen={!tools.open}>{menu}</Pane>
      {Object.entries(tools.places).map(([name, place]) => (
        <Pane key={name} isOpen={name === tools.open}>
          <Section title={titleOf(name)} place={place}>
            {children(name, () => setTools((now) => ({ ...now, finished: name })))}
          </Section>
        </Pane>
      ))}
    </>
  )
}

function Section({ title, place, children }: { title: string; place: Location; children: ReactNode }) {
  const tab = useTabContext()
  const to = createPath(place)
  const keptSection = useMemo(() => ({ title, to }), [title, to])
  return (
    <TabContextProvider value={tab && { ...tab, keptSection }}>
      <FrozenRouter location={place}>{children}</FrozenRouter>
    </TabContextProvider>
  )
}

/** Each scrolls by itself, and finds its place again. */
const Pane = ({ isOpen, children }: { isOpen: boolean; children: ReactNode }) => (
  <Activity mode={isOpen ? 'visible' : 'hidden'}>
    <div className="h-full overflow-y-auto overscroll-contain">{children}</div>
  </Activity>
)
