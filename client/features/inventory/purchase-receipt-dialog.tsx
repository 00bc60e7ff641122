import { z } from 'zod'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ChoiceField, TextField } from '#client/ui/form-fields.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { typedNumber } from '#domain/inputs.ts'
import {
  InventoryDecimalPattern,
  type InventoryItem,
  type InventoryOverview,
  NewReceipt,
  type ReceiptAnswer,
} from '#domain/inventory/api.ts'
import { receive, useKeyedWrite, type WriteKeys } from './inventory.ts'
import { FailureBox, locationChoice } from './write-dialog.tsx'

function receiptFailureHint(code = ''): string {
  if (code === 'INVENTORY_COST_CURRENCY_MISMATCH')
    return '这一商品已有的成本底是另一种币种。请改成同一币种再入，或先在业务系统里核对这一 SKU。'
  if (code.includes('invalid_data')) return '内核不接受这组入库参数。请核对仓位是否还存在于业务系统里。'
  if (code === 'INVENTORY_WRITE_UNCONFIRMED')
    return '这笔入库没有拿到内核可核对的应答。请先刷新库存确认数量，再用同一次操作重发，不要改数量。'
  return '库存没有变化。可稍后重试，或在业务系统里核对这一商品的库存项。'
}

const texts = {
  wakingUp: '进销存内核正在唤醒，这一笔还没有进去。稍后点「确认入库」按同一把请求号重发即可。',
  other: '这笔入库没有成功，库存没有变化。',
}

const Receipt = NewReceipt.omit({ idempotency_key: true, inventory_item_id: true }).extend({
  quantity: typedNumber()
    .regex(InventoryDecimalPattern, '入库数量必须是大于 0 的数字，最多 4 位小数')
    .refine((text) => Number(text) > 0, '入库数量必须是大于 0 的数字，最多 4 位小数'),
  unit_cost: typedNumber().regex(InventoryDecimalPattern, '成本单价必须是不小于 0 的数字，最多 4 位小数'),
  currency: z.string().trim().toUpperCase().pipe(NewReceipt.shape.currency),
})

function tellOf({ receipt, reused }: ReceiptAnswer): void {
  if (reused) {
    toast('这笔入库之前已经记过，库存没有重复增加')
    return
  }
  const stock = receipt.stocked_after === null ? '' : `该仓位现存 ${receipt.stocked_after} 件，`
  const price = `成本单价 ${receipt.unit_cost} ${receipt.currency}`
  toast(`已入库 ${receipt.quantity} 件`, { variant: 'success', description: stock + price })
}

interface PurchaseReceiptDialogProps {
  item: InventoryItem
  locations: InventoryOverview['locations']
  keys: WriteKeys
  onClose: () => void
}

export function PurchaseReceiptDialog({ item, locations, keys, onClose }: PurchaseReceiptDialogProps) {
  const { failure, send } = useKeyedWrite(keys, item.id, texts)
  return (
    <FormDialog
      title="录入采购入库"
      description={`${item.title ?? '未命名商品'}${item.sku ? ` · SKU ${item.sku}` : ''}`}
      schema={Receipt}
      start={{
        location_id: locations[0]?.id ?? '',
        quantity: '1',
        unit_cost: '',
        currency: 'CNY',
        supplier_reference: '',
      }}
      save={({ supplier_reference, ...receipt }) =>
        send((idempotency_key) =>
          receive({
            ...receipt,
            idempotency_key,
            inventory_item_id: item.id,
            supplier_reference: supplier_reference || undefined,
          }),
        ).then(tellOf)
      }
      action="确认入库"
      busy="正在入库…"
      isReady={({ location_id }) => location_id !== ''}
      onClose={onClose}
    >
      {({ control }) => (
        <>
          <ChoiceField
            control={control}
            name="location_id"
            label="入货仓位"
            className="col-span-full"
            {...locationChoice(locations)}
          />
          <TextField control={control} name="quantity" label="入库数量" inputMode="decimal" />
          <TextField control={control} name="unit_cost" label="成本单价" inputMode="decimal" placeholder="0.00" />
          <TextField control={control} name="currency" label="币种" maxLength={3} />
          <TextField control={control} name="supplier_reference" label="供应商单据号（选填）" maxLength={200} />
          <p className="col-span-full text-muted-foreground text-xs">
            这一行的成本单价是该商品销售成本的真源：之后从这一仓位出库时，按加权平均结转到「主营业务成本」。
          </p>
          {failure && <FailureBox failure={failure} hint={receiptFailureHint(failure.code)} />}
        </>
      )}
    </FormDialog>
  )
}
