/*
 * Asks in a sheet at the bottom how something is to be uploaded: by camera, from the album or as a
 * file. It keeps no state and is open for as long as it is mounted, so the caller has to unmount
 * it on onClose. Choosing a way only reports it and does not call onClose.
 */
import { CameraIcon } from '@phosphor-icons/react/Camera'
import { FileIcon } from '@phosphor-icons/react/File'
import { ImageIcon } from '@phosphor-icons/react/Image'
import type { PhotoSource } from '#client/core/platform/camera.ts'
import { Button } from '#client/ui/button.tsx'
import { Sheet, SheetContent, SheetTitle } from '#client/ui/sheet.tsx'

export type PhotoWay = PhotoSource | 'file'

/**
 * The order here is the order on the screen. The const assertion keeps each way a literal type,
 * without which onChoose would not accept it as a PhotoWay.
 */
const ways = [
  { way: 'camera', label: '拍照', icon: CameraIcon },
  { way: 'photos', label: '从相册选择', icon: ImageIcon },
  { way: 'file', label: '选择文件', icon: FileIcon },
] as const

interface PhotoWaysProps {
  onChoose: (way: PhotoWay) => void
  onClose: () => void
}

export const PhotoWays = ({ onChoose, onClose }: PhotoWaysProps) => (
  <Sheet open onOpenChange={onClose}>
    <SheetContent
      side="bottom"
      aria-describedby={undefined}
      className="gap-0 p-0 pb-safe-action [&>.panel-close]:hidden"
    >
      <SheetTitle className="px-4 pt-4 pb-2 font-normal text-muted-foreground text-sm">选择上传方式</SheetTitle>
      {ways.map(({ way, label, icon: WayIcon }) => (
        <button
          key={way}
          type="button"
          onClick={() => onChoose(way)}
          className="focus-ring flex h-13 items-center gap-3 px-4 text-base -outline-offset-2 active:bg-accent"
        >
          <WayIcon aria-hidden className="size-5 text-primary" />
          {label}
        </button>
      ))}
      <Button type="button" variant="outline" className="mx-4 mt-2" onClick={onClose}>
        取消
      </Button>
    </SheetContent>
  </Sheet>
)
