import { Activity, act, useEffect, useState } from 'react'
import { createRoot, type Root } from 'react-dom/client'
import { type NavigateFunction, useLocation, useNavigate, useParams } from 'react-router'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AddressProvider } from '../address.tsx'
import { type LoadablePage, providePages } from '../pages.ts'
import { TabPageHost } from './tab-page-host.tsx'
import { TabRedirect } from './tab-redirect.tsx'
import { useTabStore } from './tab-store.ts'
import { useUnsavedChanges } from './unsaved-changes.ts'
import { useRouteTabSync } from './use-route-tab-sync.ts'

// Tells React that act is in use here; without it, React warns about updates in tests.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })

/**
 * Counts over all tests of the file, so a test compares with a value that it has read itself.
 */
const renders = { ledger: 0, invoice: 0 }
const atWork = vi.fn<(isAtWork: boolean) => void>()
let go: NavigateFunction = () => undefined
/**
 * The navigate function as the ledger page gets it, which may behave differently from the layout's
 * own in go.
 */
let goFromLedger = go

/**
 * Always reports unsaved changes. Its effect tells atWork when the page starts and stops, and the
 * placeholder shows the address that the page itself sees.
 */
function Ledger() {
  renders.ledger += 1
  const { pathname, search } = useLocation()
  goFromLedger = useNavigate()
  useUnsavedChanges(true)
  useEffect(() => {
    atWork(true)
    return () => atWork(false)
  }, [])
  return <input aria-label="ledger" placeholder={pathname + search} />
}

function Invoice() {
  renders.invoice += 1
  return <output>{useParams().id}</output>
}

function Broken(): never {
  throw new Error('this page only')
}

const page = (Page: LoadablePage['Page']): LoadablePage => ({ Page, load: async () => undefined })

function Layout() {
  useRouteTabSync(undefined)
  go = useNavigate()
  return <TabPageHost />
}

/**
 * Without a tab in the address it redirects to the general section. The key makes every section a
 * new component, so one section's dirty state cannot pass to the next.
 */
const Settings = () => {
  const { tab } = useParams()
  return tab ? <Section key={tab} name={tab} /> : <TabRedirect to="/settings/workspace/general" />
}

/**
 * Each press switches between dirty and clean, so a second press stands for text that has been
 * saved or taken back.
 */
function Section({ name }: { name: string }) {
  const [isDirty, setDirty] = useState(false)
  useUnsavedChanges(isDirty)
  return (
    <button type="button" onClick={() => setDirty(!isDirty)}>
      {name}
    </button>
  )
}

let root: Root
beforeEach(() => {
  root = createRoot(document.body.appendChild(document.createElement('div')))
  // The three settings addresses share one component, but only the last supplies the tab
  // parameter; the other two therefore redirect.
  providePages({
    '/ledger': page(Ledger),
    '/invoices/:id': page(Invoice),
    '/reports': page(Broken),
    '/settings': page(Settings),
    '/settings/workspace': page(Settings),
    '/settings/workspace/:tab': page(Settings),
  })
  // Passing through null makes the next line a real change of scope, even though the test before
  // has ended in the same one.
  useTabStore.getState().setWorkspaceScope(null)
  useTabStore.getState().setWorkspaceScope('user:company')
})
afterEach(() => act(() => root.unmount()))

/**
 * A second call renders into the same root, so the state stays and only the visibility of the
 * shell changes.
 */
const open = (isShellHidden = false) =>
  act(async () =>
    root.render(
      <AddressProvider>
        <Activity mode={isShellHidden ? 'hidden' : 'visible'}>
          <Layout />
        </Activity>
      </AddressProvider>,
    ),
  )
/**
 * A name that matches no button presses nothing and raises no error; the expectation after it has
 * to notice.
 */
const press = (name: string) =>
  act(async () => [...document.querySelectorAll('button')].find((button) => button.textContent === name)?.click())
const unsavedTabs = () => useTabStore.getState().dirtyTabs.size

const visit = (path: string) => act(async () => go(path))
const ledger = () => document.querySelector<HTMLInputElement>('input')
/**
 * The surface of the page in front; pages kept behind it are in the document too.
 */
const front = () => document.querySelector<HTMLElement>('[data-agent-page-surface=active]')

test('a page behind another keeps input, address and peace, and calls nobody back; a broken one leaves the others alone', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  await open()

  await visit('/ledger?account=1001')
  const field = ledger()
  // The input is uncontrolled, so this value lives in the DOM node alone and would be lost if the
  // page were mounted again.
  if (field) field.value = 'typed'
  // Read once the page has settled; any later render, even on coming back to it, would make the
  // count differ.
  const drawn = renders.ledger

  await visit('/invoices/123')
  expect(front()?.textContent).toBe('123')
  // The effect has been cleaned up although the page is kept, so work in effects rests while the
  // page is behind.
  expect(atWork).toHaveBeenLastCalledWith(false)
  // A late replace from the page behind must not move the browser away from the invoice.
  await act(async () => goFromLedger('/ledger?account=1002', { replace: true }))
  expect(location.pathname).toBe('/invoices/123')
  await visit('/invoices/456')
  await visit('/reports')
  expect(front()?.textContent).toContain('this page only')

  expect(ledger()).toBe(field)
  expect(field?.value).toBe('typed')
  expect(field?.placeholder).toBe('/ledger?account=1001')
  expect(renders.ledger).toBe(drawn)
  expect(unsavedTabs()).toBe(1)

  await visit('/ledger?account=1001')
  expect(front()?.contains(field)).toBe(true)
  expect(atWork).toHaveBeenLastCalledWith(true)
  expect(renders.ledger).toBe(drawn)

  // A page that goes on to another address takes its tab along, or gives way to the one that is there.
  const paths = () => useTabStore.getState().tabs.map((tab) => tab.path)
  const before = paths()
  await visit('/settings/workspace')
  expect(front()?.textContent).toBe('general')
  await visit('/settings/workspace')
  expect(front()?.textContent).toBe('general')
  // Two visits to the address that redirects leave one new tab, under the address it led to.
  expect(paths()).toEqual([...before, '/settings/workspace/general'])
})

test('typed text counts as unsaved while the shell is hidden, and no longer once its form is gone', async () => {
  await open()
  await visit('/settings/workspace/general')
  await press('general')
  // A hidden Activity cleans up the effects inside it, and yet the unsaved mark has to survive.
  await open(true)
  expect(unsavedTabs()).toBe(1)
  await open()
  await press('general')
  expect(unsavedTabs()).toBe(0)
  await press('general')
  // Removing the whole tree is different from hiding it: the text is gone, so the mark must go as
  // well.
  await act(async () => root.render(null))
  expect(unsavedTabs()).toBe(0)
})

test('another section waits until the typed text of the present one may go', async () => {
  await open()
  await visit('/settings/workspace/general')
  await press('general')
  await visit('/settings/workspace/members')
  expect(front()?.textContent).toContain('general')
  // Staying also puts the address back, which the visit had moved to the other section.
  await press('继续编辑')
  expect(location.pathname).toBe('/settings/workspace/general')

  await visit('/settings/workspace/members')
  await press('放弃更改')
  expect(front()?.textContent).toBe('members')
  expect(location.pathname).toBe('/settings/workspace/members')
  expect(unsavedTabs()).toBe(0)
})

test('whoever comes back finds the section that was left open', async () => {
  await open()
  // Each pair holds an address with its section and the bare one that must lead back to it, once
  // by query and once by path.
  for (const [left, bare] of [
    ['/ledger?tab=detail&account=1001', '/ledger'],
    ['/settings/workspace/members', '/settings'],
  ] as const) {
    await visit(left)
    await visit('/invoices/123')
    await visit(bare)
    expect(location.pathname + location.search).toBe(left)
  }
  // An address that names a section itself is taken as it stands, not replaced by the remembered
  // one.
  await visit('/ledger?tab=balance')
  expect(location.search).toBe('?tab=balance')
})
