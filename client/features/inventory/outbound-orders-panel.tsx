import { useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import type { InventoryOverview } from '#domain/inventory/api.ts'
import { useOutboundOrders, type WriteKeys } from './inventory.ts'
import { type OrderRow, ShipmentDialog } from './shipment-dialog.tsx'

interface OutboundOrdersPanelProps {
  locations: InventoryOverview['locations']
  keys: WriteKeys
  canManage: boolean
}

export function OutboundOrdersPanel({ locations, keys, canManage }: OutboundOrdersPanelProps) {
  const list = useOutboundOrders()
  const [chosen, setChosen] = useState<OrderRow | null>(null)
  const rows = (list.data ?? []).flatMap((order) => order.lines.map((line) => ({ order, line })))
  const choose = (row: OrderRow) => {
    keys.open(row.line.lineItemId)
    setChosen(row)
  }
  if (list.isPending) {
    return (
      <Card>
        <CardHeader>
          <CardTitle>待出库订单</CardTitle>
        </CardHeader>
        <CardContent className="flex items-center gap-2 text-muted-foreground text-sm">
          <LoadingIndicator label="正在读取订单" />
          正在读取业务系统的订单…
        </CardContent>
      </Card>
    )
  }
  return (
    <Card>
      <CardHeader className="flex-row items-start justify-between gap-3">
        <div>
          <CardTitle>待出库订单</CardTitle>
          <CardDescription>
            这里只列还没有出完的订单行；确认出库会按这一行向业务系统发货，并结转销售成本。
          </CardDescription>
        </div>
        <Button type="button" size="sm" variant="outline" onClick={() => void list.refetch()}>
          刷新
        </Button>
      </CardHeader>
      {rows.length === 0 ? (
        <CardContent className="text-muted-foreground text-sm">
          {list.isError ? '暂时无法读取待出库订单，请稍后刷新。' : '当前没有待出库的订单行。'}
        </CardContent>
      ) : (
        <Table>
          <TableHeader>
            <TableRow>
              <TableHead>订单</TableHead>
              <TableHead>商品</TableHead>
              <TableHead className="text-right">应出</TableHead>
              <TableHead className="text-right">已出</TableHead>
              <TableHead className="text-right">待出库</TableHead>
              {canManage && <TableHead className="text-right">操作</TableHead>}
            </TableRow>
          </TableHeader>
          <TableBody className="tabular-nums">
            {rows.map((row) => (
              <TableRow key={row.line.lineItemId}>
                <TableCell>{row.order.displayId ? `#${row.order.displayId}` : row.order.orderId}</TableCell>
                <TableCell>
                  {row.line.productTitle ?? '—'}
                  {row.line.variantTitle && <span className="text-muted-foreground"> {row.line.variantTitle}</span>}
                </TableCell>
                <TableCell className="text-right">{row.line.quantity}</TableCell>
                <TableCell className="text-right">{row.line.alreadyFulfilledQuantity}</TableCell>
                <TableCell className="text-right">{row.line.remainingQuantity}</TableCell>
                {canManage && (
                  <TableCell className="text-right">
                    <Button type="button" size="sm" variant="outline" onClick={() => choose(row)}>
                      发起销售出库
                    </Button>
                  </TableCell>
                )}
              </TableRow>
            ))}
          </TableBody>
        </Table>
      )}
      <ShipmentDialog shipped={chosen} locations={locations} keys={keys} onClose={() => setChosen(null)} />
    </Card>
  )
}
