/*
 * Collects company details as typed text or as one picture and offers a button that starts
 * recognition. The parent owns the source: edits, tab changes, picks and removals go up through
 * onChange as a copy with one part replaced, and the result comes back as a prop. A picture enters
 * through the drop zone, is checked for type and size, and then takes the zone's place as a
 * preview. While isLoading is true the tabs, the text, the removal and the button are locked.
 */
import { ImageIcon } from '@phosphor-icons/react/Image'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { XIcon } from '@phosphor-icons/react/X'
import { useEffect, useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { useFileDrop } from '#client/ui/use-file-drop.ts'
import { LARGEST_PICTURE } from '#domain/files.ts'

/**
 * Text and image are kept side by side, so switching tabs loses neither; mode says which of them
 * counts.
 */
export interface SmartFillSource {
  mode: 'text' | 'image'
  text: string
  image: File | null
}

interface SmartFillInputProps {
  source: SmartFillSource
  onChange: (source: SmartFillSource) => void
  isLoading: boolean
  onRecognize: () => void
}

/**
 * Serves as the placeholder, so it is never part of the text that gets recognized.
 */
const example = `示例：
杭州云起科技有限公司
统一社会信用代码：91330106MA2B000001
法定代表人：王芳
注册地址：浙江省杭州市西湖区文三路 1 号
开户银行：中国工商银行杭州西湖支行
账号：1202021209900123456
一般纳税人`

export function SmartFillInput({ source, onChange, isLoading, onRecognize }: SmartFillInputProps) {
  const { mode, text, image } = source
  // Judges the chosen mode alone: with mode 'text' and a text of three spaces the button stays
  // off, even if an image was picked earlier.
  const isReady = mode === 'text' ? text.trim() !== '' : image !== null
  // Takes the file from either the picker or a drop. No file means nothing happens, and a refused
  // one only raises a toast, so the source keeps what it had.
  const pick = (file: File | undefined) => {
    if (!file) return
    if (!file.type.startsWith('image/')) return toast('请上传图片文件（JPG、PNG、WEBP）', { variant: 'error' })
    // A file of exactly LARGEST_PICTURE bytes still passes.
    if (file.size > LARGEST_PICTURE) return toast('图片大小不能超过 10MB', { variant: 'error' })
    onChange({ ...source, image: file })
  }
  return (
    <Tabs
      value={mode}
      onValueChange={(chosen) => onChange({ ...source, mode: chosen === 'image' ? 'image' : 'text' })}
      className="grid min-w-0 gap-1"
    >
      <TabsList aria-label="输入方式" className="w-fit">
        <TabsTrigger value="text" disabled={isLoading}>
          文字输入
        </TabsTrigger>
        <TabsTrigger value="image" disabled={isLoading}>
          上传图片
        </TabsTrigger>
      </TabsList>
      <TabsContent value="text" className="grid gap-2">
        <Textarea
          aria-label="资料文字"
          rows={8}
          disabled={isLoading}
          placeholder={example}
          value={text}
          onChange={({ target }) => onChange({ ...source, text: target.value })}
        />
        <p className="text-muted-foreground text-sm">支持任意格式：营业执照、税务登记证、开票资料、名片等</p>
      </TabsContent>
      <TabsContent value="image" className="grid gap-2">
        {image ? (
          <PickedImage image={image} onRemove={() => onChange({ ...source, image: null })} isLocked={isLoading} />
        ) : (
          <DropZone onPick={pick} />
        )}
        <p className="text-muted-foreground text-sm">营业执照、税务证件、名片等图片均可识别</p>
      </TabsContent>
      <Button type="button" className="mt-2" disabled={isLoading || !isReady} onClick={onRecognize}>
        {isLoading ? <LoadingIndicator label="正在识别" /> : <SparkleIcon aria-hidden />}
        {isLoading ? '识别中...' : '开始识别'}
      </Button>
    </Tabs>
  )
}

/**
 * Clicking and dropping both end in onPick, so the same checks cover both ways. The file input is
 * hidden from sight but sits inside the label, which is why a click anywhere on the zone opens the
 * picker.
 */
function DropZone({ onPick }: { onPick: (file: File | undefined) => void }) {
  // Takes the first of several dropped files and ignores the rest.
  const { isOver, dropHandlers } = useFileDrop(([file]) => onPick(file))
  return (
    <label
      {...dropHandlers}
      className={cn(
        'grid cursor-pointer justify-items-center gap-1 rounded-card border-2 border-dashed px-4 py-8 text-center',
        'outline-2 outline-transparent outline-offset-2 hover:bg-muted/50 has-focus-visible:outline-ring',
        isOver && 'border-primary bg-primary/5',
      )}
    >
      <ImageIcon aria-hidden weight="duotone" className="size-8 text-muted-foreground" />
      <span className="font-medium text-body">点击上传或拖放图片</span>
      <span className="text-muted-foreground text-sm">支持 JPG、PNG、WEBP，最大 10MB</span>
      <input
        type="file"
        accept="image/jpeg,image/png,image/webp"
        className="sr-only"
        onChange={({ target }) => {
          // files may be null or empty, which hands undefined to onPick.
          onPick(target.files?.[0])
          // The same file may be picked again.
          target.value = ''
        }}
      />
    </label>
  )
}

function PickedImage({ image, onRemove, isLocked }: { image: File; onRemove: () => void; isLocked: boolean }) {
  // Undefined for the first render, because the effect that sets it runs afterwards.
  const [address, setAddress] = useState<string>()
  // An object URL keeps its file in memory until it is revoked. Making it in the effect pairs it
  // with a cleanup, which runs when another image comes or the preview goes away.
  useEffect(() => {
    const preview = URL.createObjectURL(image)
    setAddress(preview)
    return () => URL.revokeObjectURL(preview)
  }, [image])
  return (
    <figure className="relative grid gap-1.5 rounded-card border p-2">
      <img src={address} alt="所选图片" className="mx-auto max-h-56 rounded-skeleton object-contain" />
      <figcaption className="truncate text-center text-muted-foreground text-sm">{image.name}</figcaption>
      <Button
        type="button"
        variant="secondary"
        size="icon-sm"
        aria-label="移除图片"
        disabled={isLocked}
        onClick={onRemove}
        className="absolute top-3 right-3"
      >
        <XIcon aria-hidden />
      </Button>
    </figure>
  )
}
