import { useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Drawer, DrawerContent, DrawerHeader, DrawerTitle } from '#client/ui/drawer.tsx'

export default function VoucherDrawer() {
  const [open, setOpen] = useState(false)
  return (
    <>
      <Button variant="outline" onClick={() => setOpen(true)}>
        底部抽屉
      </Button>
      <Drawer open={open} onOpenChange={setOpen}>
        <DrawerContent aria-describedby={undefined}>
          <DrawerHeader>
            <DrawerTitle>记-2025-0032</DrawerTitle>
          </DrawerHeader>
          <div className="grid gap-2 px-drawer-content pb-8">
            <p>借：管理费用 租赁费 12,300.00</p>
            <p>贷：银行存款 12,300.00</p>
            <Button onClick={() => setOpen(false)}>完成</Button>
          </div>
        </DrawerContent>
      </Drawer>
    </>
  )
}
