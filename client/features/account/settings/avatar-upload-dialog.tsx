/*
 * Lets the user choose a picture, crop it to a square and upload the result as an avatar. A chosen
 * file is checked, read into a data URL and shown in the cropper, and the selection is kept in
 * percent until upload turns it into displayed pixels for `cropPicture`. `chosen` switches between
 * the chooser and the cropper, and `isFinished` holds back the upload until a selection has been
 * completed. A successful upload hands the new address to the owner and then closes the dialog.
 */
import { ImageIcon } from '@phosphor-icons/react/Image'
import { type ChangeEvent, useRef, useState } from 'react'
import { type Crop, convertToPercentCrop, convertToPixelCrop, ReactCrop } from 'react-image-crop'
import 'react-image-crop/dist/ReactCrop.css'
import { reportError, showWarning } from '#client/core/errors/report.ts'
import { apiFetch } from '#client/core/request/api-fetch.ts'
import { Button } from '#client/ui/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { Progress } from '#client/ui/progress.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { profileApi } from '#domain/account/api.ts'
import { LARGEST_PICTURE } from '#domain/files.ts'
import { centredSquare, cropPicture, jpegName } from './crop-picture.ts'

/**
 * Serves both the file input's `accept` list and the check in `choose`; the check is needed
 * because `accept` only guides the browser's file picker.
 */
const acceptedTypes = ['image/jpeg', 'image/jpg', 'image/png', 'image/webp', 'image/gif']
/**
 * Stands in until the picture loads and its size is known. It is square only on a square picture:
 * at 800 by 400 displayed pixels it would cover 720 by 360, so `onLoad` replaces it with a centred
 * square.
 */
const firstCrop: Crop = { unit: '%', x: 5, y: 5, width: 90, height: 90 }

/**
 * The file is kept for its name, the address for the preview that the crop is drawn from.
 */
interface Chosen {
  file: File
  address: string
}

interface AvatarUploadDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  /**
   * Receives the `avatar_url` from the response, before the dialog closes.
   */
  onUploadSuccess: (address: string) => void
}

/**
 * Wraps the event-based FileReader in a promise. `readAsDataURL` gives a string result, so the
 * address needs no later release, unlike an object URL.
 */
const readAddress = (file: File): Promise<string> =>
  new Promise((done, failed) => {
    const reader = new FileReader()
    reader.onload = () => done(String(reader.result))
    reader.onerror = () => failed(reader.error)
    reader.readAsDataURL(file)
  })

export function AvatarUploadDialog({ open, onOpenChange, onUploadSuccess }: AvatarUploadDialogProps) {
  const chooser = useRef<HTMLInputElement>(null)
  const picture = useRef<HTMLImageElement>(null)
  const [chosen, setChosen] = useState<Chosen>()
  const [crop, setCrop] = useState<Crop>(firstCrop)
  const [isFinished, setFinished] = useState(false)
  const [isUploading, setUploading] = useState(false)
  const [progress, setProgress] = useState(0)

  // Returns to the chooser but leaves the dialog open. The input's value must be emptied too,
  // because browsers fire no change event when the same file is picked again.
  const clear = () => {
    setChosen(undefined)
    setFinished(false)
    setCrop(firstCrop)
    if (chooser.current) chooser.current.value = ''
  }
  // Used both after a successful upload and when the dialog asks to be closed, so the next opening
  // starts at the chooser.
  const close = () => {
    clear()
    setProgress(0)
    onOpenChange(false)
  }

  const choose = async ({ target }: ChangeEvent<HTMLInputElement>) => {
    const [file] = target.files ?? []
    // Cancelling the picker can leave the list empty, and that changes nothing.
    if (!file) return
    if (!acceptedTypes.includes(file.type)) return showWarning('仅支持 JPG, PNG, WebP, GIF 格式')
    // A file of exactly `LARGEST_PICTURE` bytes still passes.
    if (file.size > LARGEST_PICTURE) return showWarning('图片大小不能超过 10MB')
    // A failed read becomes undefined, so it ends in the warning below instead of an unhandled
    // rejection.
    const address = await readAddress(file).catch(() => undefined)
    if (address) setChosen({ file, address })
    else showWarning('无法读取这张图片，请重新选择')
  }

  const upload = async () => {
    const shown = picture.current
    // The zero-width check matters because a selection can be collapsed, which would leave nothing
    // to draw.
    if (!isFinished || !crop.width || !shown || !chosen) return showWarning('请先选择并裁剪图片')
    setUploading(true)
    try {
      // The percentages mark completed steps, not bytes sent, so the bar rests at 50 for the whole
      // request.
      setProgress(10)
      // Percentages are converted against the size displayed now, so a preview resized since the
      // selection still crops the same part. At 800 by 400, a selection with x 27.5, y 5, width 45
      // and height 90 becomes a 360-pixel square at 220, 20.
      const cropped = await cropPicture(shown, convertToPixelCrop(crop, shown.width, shown.height))
      setProgress(30)
      const body = new FormData()
      // The canvas produces JPEG whatever was chosen, so both the name and the type are changed to
      // match.
      body.append('avatar', new File([cropped], jpegName(chosen.file.name), { type: 'image/jpeg' }))
      setProgress(50)
      const response = await apiFetch(profileApi.uploadAvatar.path, { method: 'POST', body })
      setProgress(80)
      const { avatar_url: address } = await response.json()
      setProgress(100)
      toast('头像上传成功', { variant: 'success' })
      onUploadSuccess(address)
      close()
    } catch (error) {
      console.error('Upload error:', error)
      reportError(error)
    } finally {
      // Runs after failure as well; the picture and selection are then still there, so the user
      // can press upload again.
      setProgress(0)
      setUploading(false)
    }
  }

  return (
    <Dialog open={open} onOpenChange={(next) => next || close()}>
      <DialogContent className="sm:max-w-lg">
        <DialogHeader>
          <DialogTitle>上传头像</DialogTitle>
          <DialogDescription>选择图片并裁剪为正方形。支持 JPG, PNG, WebP, GIF 格式，最大 10MB。</DialogDescription>
        </DialogHeader>
        <input
          ref={chooser}
          type="file"
          hidden
          aria-label="选择图片"
          accept={acceptedTypes.join(',')}
          onChange={choose}
        />
        {chosen ? (
          <div className="grid justify-items-center gap-3">
            <ReactCrop
              aspect={1}
              circularCrop
              crop={crop}
              disabled={isUploading}
              onChange={(_, share) => setCrop(share)}
              onComplete={({ width }) => setFinished(width > 0)}
            >
              <img
                ref={picture}
                src={chosen.address}
                alt="裁剪预览"
                className="max-h-[50dvh]"
                onLoad={({ currentTarget: { width, height } }) =>
                  setCrop(convertToPercentCrop(centredSquare({ width, height }), width, height))
                }
              />
            </ReactCrop>
            {!isFinished && <p className="text-muted-foreground text-sm">拖动或缩放选区后即可上传</p>}
            {isUploading && (
              <div className="grid w-full gap-1.5">
                <Progress value={progress} size="sm" aria-label="上传进度" />
                <p className="text-center text-muted-foreground text-sm">正在上传... {progress}%</p>
              </div>
            )}
          </div>
        ) : (
          <div className="grid justify-items-center gap-3 rounded-card border border-dashed p-8">
            <ImageIcon aria-hidden className="size-8 text-muted-foreground" />
            <Button variant="outline" onClick={() => chooser.current?.click()}>
              选择图片
            </Button>
            <p className="text-muted-foreground text-sm">支持 JPG, PNG, WebP, GIF</p>
          </div>
        )}
        <div className="text-muted-foreground text-xs">
          <p>• 上传后将自动生成多种尺寸并转换为 WebP 格式</p>
          <p>• 裁剪区域将自动压缩为 512x512 像素</p>
        </div>
        {chosen && (
          <DialogFooter>
            <Button variant="outline" disabled={isUploading} onClick={clear}>
              重新选择
            </Button>
            <Button disabled={isUploading || !isFinished} onClick={upload}>
              {isUploading ? '上传中...' : '确认上传'}
            </Button>
          </DialogFooter>
        )}
      </DialogContent>
    </Dialog>
  )
}
