// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { MemoryRouter } from 'react-router'
import { expect, it, vi } from 'vitest'
import { queryClient } from '#client/core/query/client.ts'
import { json, serve } from '#client/core/testing/service.ts'
import { storeWorkspaceId } from '#client/core/workspace/current-id.ts'
import { workspaceStore } from '#client/core/workspace/store.ts'
import { WorkspaceContext, type WorkspaceContextValue } from '#client/core/workspace/workspace-provider.tsx'
import InventoryPage from './inventory-page.tsx'

Object.assign(globalThis, {
  IS_REACT_ACT_ENVIRONMENT: true,
  ResizeObserver: class {
    observe() {}
    unobserve() {}
    disconnect() {}
  },
})
Object.assign(window, { matchMedia: () => ({ matches: false, addEventListener() {}, removeEventListener() {} }) })

const level = { stockedQuantity: 9, reservedQuantity: 0, availableQuantity: 9, incomingQuantity: 0 }
const stock = { locations: [{ id: 'l1', name: '上海仓' }], inventoryItems: [], totals: level }
const line = {
  lineItemId: 'line',
  productTitle: '保温杯',
  quantity: 3,
  alreadyFulfilledQuantity: 0,
  remainingQuantity: 3,
}
const company = {
  ...workspaceStore.getState(),
  currentWorkspace: { id: 'w1' },
  currentMember: { role: 'owner', permissions: ['inventory:manage'] },
} as unknown as WorkspaceContextValue

const press = async (label: string) => {
  const button = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === label)
  await act(async () => button?.click())
}
const sees = (text: string) => vi.waitFor(() => act(async () => expect(document.body.textContent).toContain(text)))

it('sends a shipment whose answer was lost under the same key, also after the stock could not be read', async () => {
  storeWorkspaceId('w1')
  let isReachable = true
  const answer = (body: unknown) => () => {
    if (!isReachable) throw new TypeError('Failed to fetch')
    return json(body)
  }
  const refusals = [json({}, 504), json({ code: 'INVENTORY_OUT_OF_STOCK', message: '库存不足' }, 409)]
  const sent = serve({
    'GET /api/inventory/overview': answer(stock),
    'GET /api/inventory/outbound-orders': answer({ orders: [{ orderId: 'o1', lines: [line] }] }),
    'POST /api/inventory/shipments': () => refusals.shift() ?? json({}, 409),
  })
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  await act(async () =>
    root.render(
      <QueryClientProvider client={queryClient}>
        <MemoryRouter>
          <WorkspaceContext value={company}>
            <InventoryPage />
          </WorkspaceContext>
        </MemoryRouter>
      </QueryClientProvider>,
    ),
  )
  const ship = async () => {
    await sees('保温杯')
    await press('发起销售出库')
    await press('确认出库')
  }
  await ship()
  await sees('可能已经记入')
  await press('取消')
  isReachable = false
  await press('刷新数据')
  await sees('暂时无法读取进销存数据')
  isReachable = true
  await press('刷新数据')
  await ship()
  await sees('库存不足')
  await press('取消')
  await ship()
  const keys = sent
    .filter(({ method }) => method === 'POST')
    .map(({ body }) => (body as { idempotency_key: string }).idempotency_key)
  expect(keys).toHaveLength(3)
  expect(keys[1]).toBe(keys[0])
  expect(keys[2]).not.toBe(keys[0])
  await act(async () => root.unmount())
})
