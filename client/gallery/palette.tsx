import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import {
  CommandDialog,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
  CommandSeparator,
} from '#client/ui/command.tsx'

export default function Palette() {
  const [open, setOpen] = useState(false)
  const [chosen, setChosen] = useState('')
  const choose = (name: string) => {
    setChosen(name)
    setOpen(false)
  }
  return (
    <>
      <Button variant="outline" onClick={() => setOpen(true)}>
        命令面板
      </Button>
      <output aria-label="选中的命令">{chosen}</output>
      <CommandDialog open={open} onOpenChange={setOpen}>
        <CommandInput placeholder="搜索页面、凭证或操作" />
        <CommandList>
          <CommandEmpty>没有找到匹配的内容</CommandEmpty>
          <CommandGroup heading="页面">
            {['凭证', '总账', '资产负债表'].map((name) => (
              <CommandItem key={name} value={name} onSelect={choose}>
                <FileTextIcon aria-hidden />
                {name}
              </CommandItem>
            ))}
          </CommandGroup>
          <CommandSeparator />
          <CommandGroup heading="操作">
            <CommandItem value="新增凭证" onSelect={choose}>
              新增凭证
            </CommandItem>
            <CommandItem value="结账" disabled>
              结账
            </CommandItem>
          </CommandGroup>
        </CommandList>
      </CommandDialog>
    </>
  )
}
