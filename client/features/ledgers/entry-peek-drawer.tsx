import { VoucherPeek } from '#client/features/bookkeeping/index.ts'
import { Drawer, DrawerContent, DrawerHeader, DrawerTitle } from '#client/ui/drawer.tsx'

interface EntryPeekDrawerProps {
  entryId: string
  onClose: () => void
}

/** A voucher over the ledger that it was found in. */
export const EntryPeekDrawer = ({ entryId, onClose }: EntryPeekDrawerProps) => (
  <Drawer open onOpenChange={(open) => !open && onClose()}>
    <DrawerContent aria-describedby={undefined}>
      <DrawerHeader className="sr-only">
        <DrawerTitle>凭证详情</DrawerTitle>
      </DrawerHeader>
      <div data-vaul-no-drag className="overflow-y-auto overscroll-contain px-drawer-content pt-4 pb-8">
        <div className="mx-auto max-w-5xl">
          <VoucherPeek id={entryId} />
        </div>
      </div>
    </DrawerContent>
  </Drawer>
)
