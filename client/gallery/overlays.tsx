import { CopyIcon } from '@phosphor-icons/react/Copy'
import { PencilSimpleIcon } from '@phosphor-icons/react/PencilSimple'
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { lazy, Suspense, useId, useState } from 'react'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
  AlertDialogTrigger,
} from '#client/ui/alert-dialog.tsx'
import { Button } from '#client/ui/button.tsx'
import { ContextMenu, ContextMenuContent, ContextMenuItem, ContextMenuTrigger } from '#client/ui/context-menu.tsx'
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from '#client/ui/dialog.tsx'
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#client/ui/dropdown-menu.tsx'
import { Field } from '#client/ui/field.tsx'
import { HoverCard, HoverCardContent, HoverCardTrigger } from '#client/ui/hover-card.tsx'
import { Input } from '#client/ui/input.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '#client/ui/popover.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#client/ui/select.tsx'
import {
  Sheet,
  SheetContent,
  SheetDescription,
  SheetFooter,
  SheetHeader,
  SheetTitle,
  SheetTrigger,
} from '#client/ui/sheet.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { Tooltip, TooltipContent, TooltipTrigger } from '#client/ui/tooltip.tsx'
import { Row, Section } from './section.tsx'

const Palette = lazy(() => import('./palette.tsx'))
const VoucherDrawer = lazy(() => import('./voucher-drawer.tsx'))

const paragraphs = Array.from({ length: 24 }, (_, index) => `第 ${index + 1} 条：结账后，本期凭证不能再修改。`)

const offerUndo = () => {
  toast('已结账', { action: { label: '撤销', onClick: () => toast('已恢复') } })
}

function PeriodDialog({ open, onOpenChange }: { open?: boolean; onOpenChange?: (open: boolean) => void }) {
  const id = useId()
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      {open === undefined && (
        <DialogTrigger asChild>
          <Button variant="outline">对话框</Button>
        </DialogTrigger>
      )}
      <DialogContent>
        <DialogHeader>
          <DialogTitle>修改会计期间</DialogTitle>
          <DialogDescription>修改后，未过账的凭证按新期间编号。</DialogDescription>
        </DialogHeader>
        <div className="grid gap-4 sm:grid-cols-2">
          <Field label="期间名称" htmlFor={`${id}name`}>
            <Input id={`${id}name`} defaultValue="2025 年 3 月" />
          </Field>
          <Field label="状态" htmlFor={`${id}state`}>
            <Select defaultValue="open">
              <SelectTrigger id={`${id}state`}>
                <SelectValue />
              </SelectTrigger>
              <SelectContent>
                <SelectItem value="open">已开启</SelectItem>
                <SelectItem value="closed">已结账</SelectItem>
              </SelectContent>
            </Select>
          </Field>
        </div>
        <DialogFooter>
          <DialogClose asChild>
            <Button variant="outline">取消</Button>
          </DialogClose>
          <AlertDialog>
            <AlertDialogTrigger asChild>
              <Button>结账</Button>
            </AlertDialogTrigger>
            <AlertDialogContent>
              <AlertDialogHeader>
                <AlertDialogTitle>确认结账？</AlertDialogTitle>
                <AlertDialogDescription>结账后本期凭证只读。</AlertDialogDescription>
              </AlertDialogHeader>
              <AlertDialogFooter>
                <AlertDialogCancel>取消</AlertDialogCancel>
                <AlertDialogAction onClick={offerUndo}>确认结账</AlertDialogAction>
              </AlertDialogFooter>
            </AlertDialogContent>
          </AlertDialog>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

function Dialogs() {
  return (
    <Section title="对话框与侧板">
      <Row>
        <PeriodDialog />
        <Dialog>
          <DialogTrigger asChild>
            <Button variant="outline">长对话框</Button>
          </DialogTrigger>
          <DialogContent>
            <DialogHeader>
              <DialogTitle>结账规则</DialogTitle>
              <DialogDescription>请阅读全部条款。</DialogDescription>
            </DialogHeader>
            <div className="grid gap-3">
              {paragraphs.map((text) => (
                <p key={text}>{text}</p>
              ))}
            </div>
          </DialogContent>
        </Dialog>
        <AlertDialog>
          <AlertDialogTrigger asChild>
            <Button variant="outline">长确认框</Button>
          </AlertDialogTrigger>
          <AlertDialogContent>
            <AlertDialogHeader>
              <AlertDialogTitle>删除 24 张凭证？</AlertDialogTitle>
              <AlertDialogDescription>
                {paragraphs.join('')}
                {paragraphs.join('')}
              </AlertDialogDescription>
            </AlertDialogHeader>
            <AlertDialogFooter>
              <AlertDialogCancel>取消</AlertDialogCancel>
              <AlertDialogAction>删除</AlertDialogAction>
            </AlertDialogFooter>
          </AlertDialogContent>
        </AlertDialog>
        {(['right', 'left', 'top', 'bottom'] as const).map((side) => (
          <Sheet key={side}>
            <SheetTrigger asChild>
              <Button variant="outline">侧板 {side}</Button>
            </SheetTrigger>
            <SheetContent side={side}>
              <SheetHeader>
                <SheetTitle>筛选凭证</SheetTitle>
                <SheetDescription>条件之间是“并且”的关系。</SheetDescription>
              </SheetHeader>
              <Input aria-label="摘要包含" placeholder="摘要包含" />
              <SheetFooter>
                <Button>应用</Button>
              </SheetFooter>
            </SheetContent>
          </Sheet>
        ))}
        <Suspense>
          <VoucherDrawer />
          <Palette />
        </Suspense>
      </Row>
    </Section>
  )
}

function Menus() {
  const [editing, setEditing] = useState(false)
  const [columns, setColumns] = useState(true)
  return (
    <Section title="菜单与浮层">
      <Row>
        <DropdownMenu>
          <DropdownMenuTrigger asChild>
            <Button variant="outline">更多操作</Button>
          </DropdownMenuTrigger>
          <DropdownMenuContent align="start">
            <DropdownMenuLabel>记-2025-0032</DropdownMenuLabel>
            <DropdownMenuGroup>
              <DropdownMenuItem onSelect={() => setEditing(true)}>
                <PencilSimpleIcon aria-hidden />
                修改期间…
              </DropdownMenuItem>
              <DropdownMenuItem>
                <CopyIcon aria-hidden />
                复制
              </DropdownMenuItem>
              <DropdownMenuItem disabled>
                <TrashIcon aria-hidden />
                删除
              </DropdownMenuItem>
            </DropdownMenuGroup>
            <DropdownMenuSeparator />
            <DropdownMenuCheckboxItem checked={columns} onCheckedChange={setColumns}>
              显示辅助核算
            </DropdownMenuCheckboxItem>
            <DropdownMenuItem inset>恢复默认列</DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
        <PeriodDialog open={editing} onOpenChange={setEditing} />
        <Popover>
          <PopoverTrigger asChild>
            <Button variant="outline">浮层</Button>
          </PopoverTrigger>
          <PopoverContent aria-label="科目余额">
            <p className="font-medium">1002 银行存款</p>
            <p className="text-muted-foreground">期末余额 1,284,300.50</p>
          </PopoverContent>
        </Popover>
        <Tooltip>
          <TooltipTrigger asChild>
            <Button variant="outline">提示</Button>
          </TooltipTrigger>
          <TooltipContent>本期借方合计减贷方合计</TooltipContent>
        </Tooltip>
        <HoverCard openDelay={260} closeDelay={420}>
          <HoverCardTrigger asChild>
            <a href="#balance" className="focus-ring rounded-skeleton text-primary underline underline-offset-4">
              悬停预览
            </a>
          </HoverCardTrigger>
          <HoverCardContent>资产负债表第 12 行，由 3 个科目汇总。</HoverCardContent>
        </HoverCard>
        <ContextMenu>
          <ContextMenuTrigger className="rounded-card border border-dashed px-6 py-3 text-muted-foreground">
            在此点右键
          </ContextMenuTrigger>
          <ContextMenuContent>
            <ContextMenuItem>关闭标签</ContextMenuItem>
            <ContextMenuItem>关闭其他标签</ContextMenuItem>
            <ContextMenuItem disabled>固定标签</ContextMenuItem>
          </ContextMenuContent>
        </ContextMenu>
      </Row>
    </Section>
  )
}

export const Overlays = () => (
  <>
    <Dialogs />
    <Menus />
  </>
)
