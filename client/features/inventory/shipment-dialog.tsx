import { z } from 'zod'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ChoiceField, TextField } from '#client/ui/form-fields.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { typedNumber } from '#domain/inputs.ts'
import type { InventoryOverview, OutboundOrder, OutboundOrderLine, ShipmentAnswer } from '#domain/inventory/api.ts'
import { ship, useKeyedWrite, type WriteKeys } from './inventory.ts'
import { FailureBox, locationChoice } from './write-dialog.tsx'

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

const upTo = (remaining: number) => {
  const problem = `数量必须是 1 到 ${remaining} 之间的整数`
  return z.object({
    location: z.string(),
    quantity: typedNumber()
      .regex(/^\d+$/, problem)
      .transform(Number)
      .refine((count) => count >= 1 && count <= remaining, problem),
  })
}

const tellOf = (count: number, { cost_voucher: cost }: ShipmentAnswer): void =>
  toast(`已出库 ${count} 件`, {
    variant: 'success',
    description:
      cost.state === 'generated'
        ? `成本凭证草稿已生成（${cost.amount} ${cost.currency}），等待账簿里另一位复核`
        : '成本凭证未生成',
  })

interface ShipmentDialogProps extends OrderRow {
  locations: InventoryOverview['locations']
  keys: WriteKeys
  onClose: () => void
}

export function ShipmentDialog({ order, line, locations, keys, onClose }: ShipmentDialogProps) {
  const { lineItemId: id, remainingQuantity: remaining } = line
  const { failure, send } = useKeyedWrite(keys, id, texts)
  return (
    <FormDialog
      title="发起销售出库"
      description={`订单 ${order.displayId ?? order.orderId} · ${line.productTitle ?? '未命名商品'}`}
      schema={upTo(remaining)}
      start={{ location: locations[0]?.id ?? '', quantity: String(remaining) }}
      save={({ location, quantity }) =>
        send((idempotency_key) =>
          ship({
            idempotency_key,
            order_id: order.orderId,
            location_id: location || undefined,
            items: [{ id, quantity }],
          }),
        ).then((answer) => tellOf(quantity, answer))
      }
      action="确认出库"
      busy="正在出库…"
      onClose={onClose}
    >
      {({ control }) => (
        <>
          <ChoiceField
            control={control}
            name="location"
            label="发货仓位"
            className="col-span-full"
            {...locationChoice(locations)}
          />
          <TextField
            control={control}
            name="quantity"
            label={`出库数量（这一行还差 ${remaining} 件）`}
            inputMode="numeric"
            className="col-span-full"
          />
          {failure && <FailureBox failure={failure} hint={shipmentFailureHint(failure.code)} />}
        </>
      )}
    </FormDialog>
  )
}
