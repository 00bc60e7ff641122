// @vitest-environment jsdom
import { act, useEffect } from 'react'
import { createRoot } from 'react-dom/client'
import { type NavigateFunction, useLocation, useNavigate, useParams } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { AddressProvider } from '../address.tsx'
import { type LoadablePage, providePages } from '../pages.ts'
import { TabPageHost } from './tab-page-host.tsx'
import { TabRedirect } from './tab-redirect.tsx'
import { useTabStore } from './tab-store.ts'
import { useUnsavedChanges } from './unsaved-changes.ts'
import { useRouteTabSync } from './use-route-tab-sync.ts'

Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })

const renders = { ledger: 0, invoice: 0 }
const atWork = vi.fn<(isAtWork: boolean) => void>()
let go: NavigateFunction = () => undefined

function Ledger() {
  renders.ledger += 1
  const { pathname, search } = useLocation()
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

const Settings = () => {
  const { tab } = useParams()
  return tab ? <p>{tab}</p> : <TabRedirect to="/settings/workspace/general" />
}

const root = createRoot(document.body.appendChild(document.createElement('div')))
afterEach(() => act(() => root.unmount()))

const visit = (path: string) => act(async () => go(path))
const ledger = () => document.querySelector<HTMLInputElement>('input')
const front = () => document.querySelector<HTMLElement>('[data-agent-page-surface=active]')

test('a page behind another keeps input, address and peace; a broken one leaves the others alone', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  providePages({
    '/ledger': page(Ledger),
    '/invoices/:id': page(Invoice),
    '/reports': page(Broken),
    '/settings/workspace': page(Settings),
    '/settings/workspace/:tab': page(Settings),
  })
  useTabStore.getState().setWorkspaceScope('user:company')
  await act(async () =>
    root.render(
      <AddressProvider>
        <Layout />
      </AddressProvider>,
    ),
  )

  await visit('/ledger?account=1001')
  const field = ledger()
  if (field) field.value = 'typed'
  const drawn = renders.ledger

  await visit('/invoices/123')
  expect(front()?.textContent).toBe('123')
  expect(atWork).toHaveBeenLastCalledWith(false)
  await visit('/invoices/456')
  await visit('/reports')
  expect(front()?.textContent).toContain('this page only')

  expect(ledger()).toBe(field)
  expect(field?.value).toBe('typed')
  expect(field?.placeholder).toBe('/ledger?account=1001')
  expect(renders.ledger).toBe(drawn)
  expect(useTabStore.getState().dirtyTabs.size).toBe(1)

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
  expect(paths()).toEqual([...before, '/settings/workspace/general'])
})
