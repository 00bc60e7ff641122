import { useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import type { InventoryOverview } from '#domain/inventory/api.ts'
import { useOutboundOrders, type WriteKeys } from './inventory.ts'
import { QuantityCard } from './quantity-card.tsx'
import { type OrderRow, ShipmentDialog } from './shipment-dialog.tsx'

const count = (title: string, value: (row: OrderRow) => number): Column<OrderRow> => ({
  title,
  value: (row) => String(value(row)),
  show: (row) => String(value(row)),
  isAmount: true,
})

const numberOf = ({ order }: OrderRow): string => (order.displayId ? `#${order.displayId}` : order.orderId)

const columns: Column<OrderRow>[] = [
  { title: '订单', value: numberOf },
  {
    title: '商品',
    value: ({ line }) => line.productTitle ?? '—',
    show: ({ line }) => (
      <>
        {line.productTitle ?? '—'}
        {line.variantTitle && <span className="text-muted-foreground"> {line.variantTitle}</span>}
      </>
    ),
  },
  count('应出', ({ line }) => line.quantity),
  count('已出', ({ line }) => line.alreadyFulfilledQuantity),
  count('待出库', ({ line }) => line.remainingQuantity),
]

interface OutboundOrdersPanelProps {
  locations: InventoryOverview['locations']
  keys: WriteKeys
  canManage: boolean
}

export function OutboundOrdersPanel({ locations, keys, canManage }: OutboundOrdersPanelProps) {
  const orders = useOutboundOrders()
  const [chosen, setChosen] = useState<OrderRow | null>(null)
  const choose = (row: OrderRow) => {
    keys.open(row.line.lineItemId)
    setChosen(row)
  }
  const rows = orders.data?.flatMap((order) => order.lines.map((line) => ({ order, line })))
  const shipButton = (row: OrderRow) => (
    <RowAction isNext onClick={() => choose(row)}>
      发起销售出库
    </RowAction>
  )
  return (
    <Card>
      <CardBar
        title="待出库订单"
        note={
          orders.isPending
            ? undefined
            : '这里只列还没有出完的订单行；确认出库会按这一行向业务系统发货，并结转销售成本。'
        }
      >
        {!orders.isPending && (
          <Button type="button" size="sm" variant="outline" onClick={() => void orders.refetch()}>
            刷新
          </Button>
        )}
      </CardBar>
      {orders.isPending ? (
        <div className="flex items-center gap-2 p-card text-muted-foreground text-sm">
          <LoadingIndicator label="正在读取订单" />
          正在读取业务系统的订单…
        </div>
      ) : (
        <DataTable
          label="待出库订单"
          list={{ ...orders, data: rows ?? [] }}
          columns={columns}
          keyOf={({ line }) => line.lineItemId}
          actions={canManage ? shipButton : undefined}
          card={(row) => (
            <QuantityCard
              name={row.line.productTitle}
              note={[row.line.variantTitle, numberOf(row)].filter(Boolean).join(' · ')}
              quantities={columns.filter(({ isAmount }) => isAmount).map(({ title, value }) => [title, value(row)])}
            >
              {canManage && shipButton(row)}
            </QuantityCard>
          )}
          cardHeight={65}
          empty={orders.isError ? '暂时无法读取待出库订单，请稍后刷新。' : '当前没有待出库的订单行。'}
        />
      )}
      {chosen && <ShipmentDialog {...chosen} locations={locations} keys={keys} onClose={() => setChosen(null)} />}
    </Card>
  )
}
