import { Drawer, DrawerContent, DrawerHeader, DrawerTitle } from '#client/ui/drawer.tsx'
import { EntryDetailPanel, type EntryDetailPanelProps } from './entry-detail-panel.tsx'

export interface EntryDetailDrawerProps extends EntryDetailPanelProps {
  onOpenChange: (open: boolean) => void
  onCloseAutoFocus?: (event: Event) => void
}

export const EntryDetailDrawer = ({
  open = false,
  onOpenChange,
  onCloseAutoFocus,
  ...panel
}: EntryDetailDrawerProps) => (
  <Drawer open={open} onOpenChange={onOpenChange}>
    <DrawerContent aria-describedby={undefined} {...(onCloseAutoFocus && { onCloseAutoFocus })}>
      <DrawerHeader className="sr-only">
        <DrawerTitle>{panel.entry && `凭证详情: ${panel.entry.entry_number}`}</DrawerTitle>
      </DrawerHeader>
      {/* Text in the panel is there to be selected, so only the edge above it moves the drawer. */}
      <div data-vaul-no-drag className="overflow-y-auto overscroll-contain px-drawer-content pt-4 pb-8">
        <div className="mx-auto max-w-5xl">
          <EntryDetailPanel open={open} {...panel} />
        </div>
      </div>
    </DrawerContent>
  </Drawer>
)
