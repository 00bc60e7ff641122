/*
 * Shows the stock of the connected business system and lets permitted users book receipts, with
 * the outbound orders below. InventoryPage reads the overview and picks one view from the result:
 * loading, forbidden, failed, not set up, or the stock itself. Stock draws totals and items and
 * opens the receipt dialog. The write keys are made in InventoryPage and handed down to the dialog
 * and the orders panel, so both work with one shared set.
 */
import { ArrowClockwiseIcon } from '@phosphor-icons/react/ArrowClockwise'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { type ReactNode, useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { BrandMark } from '#client/shell/brand-mark.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { ForbiddenState } from '#client/ui/forbidden-state.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { classifyError } from '#domain/failures.ts'
import type { InventoryItem, InventoryOverview, InventoryTotals } from '#domain/inventory/api.ts'
import { useInventoryOverview, useWriteKeys, type WriteKeys } from './inventory.ts'
import { OutboundOrdersPanel } from './outbound-orders-panel.tsx'
import { PurchaseReceiptDialog } from './purchase-receipt-dialog.tsx'
import { QuantityCard } from './quantity-card.tsx'

/**
 * Built once, as making a formatter costs far more than using it. It groups thousands and rounds
 * to two decimals: 1234.5 gives "1,234.5" and 0.126 gives "0.13".
 */
const figures = new Intl.NumberFormat('zh-CN', { maximumFractionDigits: 2 })
export const formatInventoryQuantity = (quantity: number): string => figures.format(quantity)

/**
 * Each name is a key of InventoryTotals, so Stock can look up its figure directly and a misspelt
 * one doesn't compile.
 */
const totalFacts: { label: string; name: keyof InventoryTotals }[] = [
  { label: '现存数量', name: 'stockedQuantity' },
  { label: '可用数量', name: 'availableQuantity' },
  { label: '已占用数量', name: 'reservedQuantity' },
  { label: '在途数量', name: 'incomingQuantity' },
]

/**
 * Adds one figure over all locations of an item: 5 in one and 4 in another give "9". An item
 * without levels gives "0", because the sum starts there.
 */
const sumOf = (name: keyof InventoryTotals, { locationLevels }: InventoryItem): string =>
  formatInventoryQuantity(locationLevels.reduce((sum, level) => sum + level[name], 0))

/**
 * Builds one amount column. isAmount is also what Stock filters by when it fills the cards, so a
 * column made here appears in the table and on the card alike.
 */
const quantity = (title: string, name: keyof InventoryTotals): Column<InventoryItem> => ({
  title,
  value: (item) => sumOf(name, item),
  show: (item) => sumOf(name, item),
  isAmount: true,
})

const columns: Column<InventoryItem>[] = [
  { title: '商品', value: ({ title }) => title ?? '—' },
  { title: 'SKU', value: ({ sku }) => sku ?? '—', isQuiet: true },
  quantity('现存', 'stockedQuantity'),
  quantity('占用', 'reservedQuantity'),
  quantity('可用', 'availableQuantity'),
  quantity('在途', 'incomingQuantity'),
]

/**
 * The order of the views matters. A refused permission is an error as well, so it is asked for
 * first, or it would appear as a failed connection. The data is looked at only after both error
 * cases, since a failed reading may have left none and `in` throws on undefined. An answer with a
 * `state` key carries no figures and gets the notice about setting up.
 */
export default function InventoryPage() {
  const overview = useInventoryOverview()
  // Kept here, where they outlast a failed reading of the stock: a lost connection is when they are needed.
  const keys = useWriteKeys()
  // Comes after both hooks, which React needs called in the same order on every render.
  if (overview.isPending) {
    return (
      <div className="flex h-full items-center justify-center gap-2 text-muted-foreground">
        <LoadingIndicator label="正在读取进销存数据" />
        正在读取进销存数据…
      </div>
    )
  }
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <header className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <BrandMark variant="compact" showName className="text-sm" />
        <h2 className="sr-only">进销存工作台</h2>
        <p className="text-muted-foreground text-xs max-md:order-last max-md:basis-full">
          库存、订单与履约数据由已连接的业务系统实时提供。
        </p>
        <Button
          type="button"
          variant="outline"
          className="ml-auto"
          disabled={overview.isFetching}
          onClick={() => void overview.refetch()}
        >
          {overview.isFetching ? <LoadingIndicator label="正在刷新" /> : <ArrowClockwiseIcon aria-hidden />}
          刷新数据
        </Button>
      </header>
      {classifyError(overview.error) === 'PERMISSION' ? (
        <Card>
          <ForbiddenState what="进销存数据" />
        </Card>
      ) : overview.isError ? (
        <Notice
          icon={<WarningCircleIcon aria-hidden className="size-5 text-destructive" />}
          title="暂时无法读取进销存数据"
        >
          请检查服务连接后重试。页面不会使用本地示例数据替代真实结果。
        </Notice>
      ) : 'state' in overview.data ? (
        <Notice
          icon={<WarningIcon aria-hidden className="size-5 text-warning" />}
          title="进销存数据源尚未配置"
          badge="待配置"
        >
          当前工作区还没有连接到进销存内核，所以这里没有真实业务数据；系统不会用示例数据替代。
        </Notice>
      ) : (
        <Stock overview={overview.data} keys={keys} />
      )}
    </PageContainer>
  )
}

interface NoticeProps {
  icon: ReactNode
  title: string
  badge?: string
  children: ReactNode
}

/**
 * role="alert" has a screen reader announce the notice when it replaces the stock after a refresh.
 */
const Notice = ({ icon, title, badge, children }: NoticeProps) => (
  <Card role="alert" variant="outlined">
    <CardHeader>
      <CardTitle className="flex items-center gap-2">
        {icon}
        {title}
        {badge && <ToneBadge>{badge}</ToneBadge>}
      </CardTitle>
      <CardDescription>{children}</CardDescription>
    </CardHeader>
  </Card>
)

/**
 * Mounted only while there are figures to show. A failed refresh removes it together with an open
 * receipt dialog, whereas `keys` belongs to the page and stays.
 */
function Stock({ overview, keys }: { overview: InventoryOverview; keys: WriteKeys }) {
  // Without this permission the table gets no action column and the cards no button; the orders
  // panel is passed the same flag.
  const canManage = usePermissions().hasPermission('inventory:manage')
  // The item being received; null means that the dialog is closed.
  const [received, setReceived] = useState<InventoryItem | null>(null)
  const { locations, inventoryItems, totals } = overview
  // Both steps belong to one press: keys.open gets the item's id before the dialog appears, which
  // is then handed the same keys.
  const receive = (item: InventoryItem) => {
    keys.open(item.id)
    setReceived(item)
  }
  // Shared by the table rows and the cards, so both follow the same rule: without any location the
  // button is disabled, and its title says why.
  const receiveButton = (item: InventoryItem) => (
    <RowAction
      isNext
      disabled={locations.length === 0}
      title={locations.length > 0 ? undefined : '业务系统里没有可用仓位'}
      onClick={() => receive(item)}
    >
      录入库
    </RowAction>
  )
  return (
    <>
      <Card>
        <CardBar
          title="实时库存明细"
          note="库存数量按仓库位置汇总；刷新操作会重新读取业务数据。"
          facts={totalFacts.map(({ label, name }) => ({ name: label, value: formatInventoryQuantity(totals[name]) }))}
        />
        <DataTable
          label="实时库存明细"
          list={listed(inventoryItems)}
          columns={columns}
          keyOf={({ id }) => id}
          actions={canManage ? receiveButton : undefined}
          card={(item) => (
            <QuantityCard
              name={item.title}
              note={item.sku}
              quantities={columns.filter(({ isAmount }) => isAmount).map(({ title, value }) => [title, value(item)])}
            >
              {canManage && receiveButton(item)}
            </QuantityCard>
          )}
          cardHeight={65}
          empty="数据源已连接，当前没有可展示的库存项目。"
        />
      </Card>
      <OutboundOrdersPanel locations={locations} keys={keys} canManage={canManage} />
      {received && (
        <PurchaseReceiptDialog item={received} locations={locations} keys={keys} onClose={() => setReceived(null)} />
      )}
    </>
  )
}
