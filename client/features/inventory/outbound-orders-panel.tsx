import { useId, useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import { toast } from '#client/ui/toaster.tsx'
import type { InventoryOverview, OutboundOrder, OutboundOrderLine } from '#domain/inventory/api.ts'
import { failureOf, useOutboundOrders, useShip, type WriteFailure, type WriteKeys } from './inventory.ts'
import { FailureBox, LocationSelect } from './write-dialog.tsx'

function shipmentFailureHint(code = ''): string {
  if (code.includes('invalid_data'))
    return '内核要求先补齐这一单的发货方式（运费方案与商品不匹配）。请在业务系统里补好后再发。'
  if (code === 'INVENTORY_WRITE_UNCONFIRMED')
    return '这笔出库没有拿到内核可核对的应答。请先刷新库存确认数量，再用同一次操作重发，不要改数量。'
  return '库存没有变化。可稍后重试，或在业务系统里核对这一单的发货设置。'
}

const texts = {
  wakingUp: '进销存内核正在唤醒，这一笔还没有发出。稍后点「确认出库」按同一把幂等键重发即可。',
  other: '这笔出库没有发出去，库存没有变化。',
}

interface Chosen {
  order: OutboundOrder
  line: OutboundOrderLine
}

interface OutboundOrdersPanelProps {
  locations: InventoryOverview['locations']
  keys: WriteKeys
  canManage: boolean
}

export function OutboundOrdersPanel({ locations, keys, canManage }: OutboundOrdersPanelProps) {
  const list = useOutboundOrders()
  const [chosen, setChosen] = useState<Chosen | null>(null)
  const rows = (list.data ?? []).flatMap((order) => order.lines.map((line) => ({ order, line })))
  const choose = (row: Chosen) => {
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
      <Dialog open={chosen !== null} onOpenChange={(next) => !next && setChosen(null)}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>发起销售出库</DialogTitle>
            <DialogDescription>
              订单 {chosen?.order.displayId ?? chosen?.order.orderId} · {chosen?.line.productTitle ?? '未命名商品'}
            </DialogDescription>
          </DialogHeader>
          {chosen && (
            <ShipmentForm
              key={chosen.line.lineItemId}
              {...chosen}
              locations={locations}
              keys={keys}
              onClose={() => setChosen(null)}
            />
          )}
        </DialogContent>
      </Dialog>
    </Card>
  )
}

interface ShipmentFormProps extends Chosen, Pick<OutboundOrdersPanelProps, 'locations' | 'keys'> {
  onClose: () => void
}

function ShipmentForm({ order, line, locations, keys, onClose }: ShipmentFormProps) {
  const id = useId()
  const ship = useShip()
  const { lineItemId, remainingQuantity: remaining } = line
  const [locationId, setLocationId] = useState(locations[0]?.id ?? '')
  const [quantity, setQuantity] = useState(String(remaining))
  const [failure, setFailure] = useState<WriteFailure | null>(null)

  const submit = async () => {
    const count = Number(quantity)
    if (!/^\d+$/.test(quantity) || count < 1 || count > remaining) {
      return setFailure({ message: `数量必须是 1 到 ${remaining} 之间的整数` })
    }
    setFailure(null)
    try {
      const { cost_voucher: cost } = await ship.mutateAsync({
        idempotency_key: keys.keyOf(lineItemId),
        order_id: order.orderId,
        location_id: locationId || undefined,
        items: [{ id: lineItemId, quantity: count }],
      })
      keys.noteAnswer(lineItemId)
      toast(`已出库 ${count} 件`, {
        variant: 'success',
        description:
          cost.state === 'generated'
            ? `成本凭证草稿已生成（${cost.amount} ${cost.currency}），等待账簿里另一位复核`
            : '成本凭证未生成',
      })
      onClose()
    } catch (error) {
      const failed = failureOf(error, texts)
      keys.noteAnswer(lineItemId, failed)
      setFailure(failed)
    }
  }

  return (
    <form
      className="grid gap-4"
      onSubmit={(event) => {
        event.preventDefault()
        void submit()
      }}
    >
      <Field htmlFor={`${id}location`} label="发货仓位">
        <LocationSelect id={`${id}location`} locations={locations} value={locationId} onChange={setLocationId} />
      </Field>
      <Field htmlFor={`${id}quantity`} label={`出库数量（这一行还差 ${remaining} 件）`}>
        <Input
          id={`${id}quantity`}
          inputMode="numeric"
          value={quantity}
          onChange={(event) => setQuantity(event.target.value)}
        />
      </Field>
      {failure && <FailureBox failure={failure} hint={shipmentFailureHint(failure.code)} />}
      <DialogFooter>
        <Button type="button" variant="outline" disabled={ship.isPending} onClick={onClose}>
          取消
        </Button>
        <Button type="submit" disabled={ship.isPending}>
          {ship.isPending ? '正在出库…' : '确认出库'}
        </Button>
      </DialogFooter>
    </form>
  )
}
