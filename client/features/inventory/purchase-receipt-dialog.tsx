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
import { InventoryDecimalPattern, type InventoryItem, type InventoryOverview } from '#domain/inventory/api.ts'
import { useKeyedWrite, useReceive, type WriteKeys } from './inventory.ts'
import { FailureBox, LocationSelect } from './write-dialog.tsx'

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

interface PurchaseReceiptDialogProps {
  /** None while the dialog is closed. */
  item: InventoryItem | null
  locations: InventoryOverview['locations']
  keys: WriteKeys
  onClose: () => void
}

export function PurchaseReceiptDialog({ item, onClose, ...props }: PurchaseReceiptDialogProps) {
  const [isBusy, setBusy] = useState(false)
  return (
    <Dialog open={item !== null} onOpenChange={(next) => !next && !isBusy && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>录入采购入库</DialogTitle>
          <DialogDescription>
            {item?.title ?? '未命名商品'}
            {item?.sku && ` · SKU ${item.sku}`}
          </DialogDescription>
        </DialogHeader>
        {item && <ReceiptForm key={item.id} item={item} onClose={onClose} onBusy={setBusy} {...props} />}
      </DialogContent>
    </Dialog>
  )
}

interface ReceiptFormProps extends PurchaseReceiptDialogProps {
  item: InventoryItem
  onBusy: (isBusy: boolean) => void
}

function ReceiptForm({ item, locations, keys, onClose, onBusy }: ReceiptFormProps) {
  const id = useId()
  const receive = useReceive()
  const [locationId, setLocationId] = useState(locations[0]?.id ?? '')
  const [quantity, setQuantity] = useState('1')
  const [unitCost, setUnitCost] = useState('')
  const [currency, setCurrency] = useState('CNY')
  const [reference, setReference] = useState('')
  const { failure, setFailure, send } = useKeyedWrite(keys, item.id, texts)

  const submit = async () => {
    if (!InventoryDecimalPattern.test(quantity) || Number(quantity) <= 0) {
      return setFailure({ message: '入库数量必须是大于 0 的数字，最多 4 位小数' })
    }
    if (!InventoryDecimalPattern.test(unitCost)) {
      return setFailure({ message: '成本单价必须是不小于 0 的数字，最多 4 位小数' })
    }
    onBusy(true)
    const answer = await send((idempotency_key) =>
      receive.mutateAsync({
        idempotency_key,
        inventory_item_id: item.id,
        location_id: locationId,
        quantity,
        unit_cost: unitCost,
        currency: currency.trim().toUpperCase(),
        supplier_reference: reference.trim() || undefined,
      }),
    )
    onBusy(false)
    if (!answer) return
    const { receipt, reused } = answer
    if (reused) toast('这笔入库之前已经记过，库存没有重复增加')
    else {
      const stock = receipt.stocked_after === null ? '' : `该仓位现存 ${receipt.stocked_after} 件，`
      const price = `成本单价 ${receipt.unit_cost} ${receipt.currency}`
      toast(`已入库 ${receipt.quantity} 件`, { variant: 'success', description: stock + price })
    }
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
      <div className="grid gap-4 sm:grid-cols-2">
        <Field htmlFor={`${id}location`} label="入货仓位" className="sm:col-span-2">
          <LocationSelect id={`${id}location`} locations={locations} value={locationId} onChange={setLocationId} />
        </Field>
        <Field htmlFor={`${id}quantity`} label="入库数量">
          <Input
            id={`${id}quantity`}
            inputMode="decimal"
            value={quantity}
            onChange={(event) => setQuantity(event.target.value)}
          />
        </Field>
        <Field htmlFor={`${id}cost`} label="成本单价">
          <Input
            id={`${id}cost`}
            inputMode="decimal"
            placeholder="0.00"
            value={unitCost}
            onChange={(event) => setUnitCost(event.target.value)}
          />
        </Field>
        <Field htmlFor={`${id}currency`} label="币种">
          <Input
            id={`${id}currency`}
            maxLength={3}
            value={currency}
            onChange={(event) => setCurrency(event.target.value.toUpperCase())}
          />
        </Field>
        <Field htmlFor={`${id}reference`} label="供应商单据号（选填）">
          <Input
            id={`${id}reference`}
            maxLength={200}
            value={reference}
            onChange={(event) => setReference(event.target.value)}
          />
        </Field>
      </div>
      <p className="text-muted-foreground text-xs">
        这一行的成本单价是该商品销售成本的真源：之后从这一仓位出库时，按加权平均结转到「主营业务成本」。
      </p>
      {failure && <FailureBox failure={failure} hint={receiptFailureHint(failure.code)} />}
      <DialogFooter>
        <Button type="button" variant="outline" disabled={receive.isPending} onClick={onClose}>
          取消
        </Button>
        <Button type="submit" disabled={receive.isPending || !locationId}>
          {receive.isPending ? '正在入库…' : '确认入库'}
        </Button>
      </DialogFooter>
    </form>
  )
}
