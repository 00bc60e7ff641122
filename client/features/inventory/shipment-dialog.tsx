import { useId, useState } from 'react'
import { Button } from '#client/ui/button.tsx'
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
import { toast } from '#client/ui/toaster.tsx'
import type { InventoryOverview, OutboundOrder, OutboundOrderLine } from '#domain/inventory/api.ts'
import { useKeyedWrite, useShip, type WriteKeys } from './inventory.ts'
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

export interface OrderRow {
  order: OutboundOrder
  line: OutboundOrderLine
}

interface ShipmentDialogProps {
  /** None while the dialog is closed. */
  shipped: OrderRow | null
  locations: InventoryOverview['locations']
  keys: WriteKeys
  onClose: () => void
}

export const ShipmentDialog = ({ shipped, onClose, ...props }: ShipmentDialogProps) => (
  <Dialog open={shipped !== null} onOpenChange={(next) => !next && onClose()}>
    <DialogContent>
      <DialogHeader>
        <DialogTitle>发起销售出库</DialogTitle>
        <DialogDescription>
          订单 {shipped?.order.displayId ?? shipped?.order.orderId} · {shipped?.line.productTitle ?? '未命名商品'}
        </DialogDescription>
      </DialogHeader>
      {shipped && <ShipmentForm key={shipped.line.lineItemId} {...shipped} onClose={onClose} {...props} />}
    </DialogContent>
  </Dialog>
)

type ShipmentFormProps = OrderRow & Omit<ShipmentDialogProps, 'shipped'>

function ShipmentForm({ order, line, locations, keys, onClose }: ShipmentFormProps) {
  const id = useId()
  const ship = useShip()
  const { lineItemId, remainingQuantity: remaining } = line
  const [locationId, setLocationId] = useState(locations[0]?.id ?? '')
  const [quantity, setQuantity] = useState(String(remaining))
  const { failure, setFailure, send } = useKeyedWrite(keys, lineItemId, texts)

  const submit = async () => {
    const count = Number(quantity)
    if (!/^\d+$/.test(quantity) || count < 1 || count > remaining) {
      return setFailure({ message: `数量必须是 1 到 ${remaining} 之间的整数` })
    }
    const answer = await send((idempotency_key) =>
      ship.mutateAsync({
        idempotency_key,
        order_id: order.orderId,
        location_id: locationId || undefined,
        items: [{ id: lineItemId, quantity: count }],
      }),
    )
    if (!answer) return
    const { cost_voucher: cost } = answer
    toast(`已出库 ${count} 件`, {
      variant: 'success',
      description:
        cost.state === 'generated'
          ? `成本凭证草稿已生成（${cost.amount} ${cost.currency}），等待账簿里另一位复核`
          : '成本凭证未生成',
    })
    onClose()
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
