import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { LocalHarnessPanel } from './harness-panel.tsx'

/** Render it while it is open. */
export const DirectoryDialog = ({ onClose }: { onClose: () => void }) => (
  <Dialog open onOpenChange={onClose}>
    <DialogContent>
      <DialogHeader>
        <DialogTitle>工作目录</DialogTitle>
        <DialogDescription>选择并授权一个本地目录，本地 Agent 只在这个目录范围内读写文件。</DialogDescription>
      </DialogHeader>
      <LocalHarnessPanel />
    </DialogContent>
  </Dialog>
)
