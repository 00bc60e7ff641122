import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { Button, type ButtonProps } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { useCitAnnualWorkbookDownload } from './workbook.ts'

interface WorkbookButtonProps extends ButtonProps {
  year: number
}

export function WorkbookButton({ year, children, ...props }: WorkbookButtonProps) {
  const { download, isDownloading } = useCitAnnualWorkbookDownload()
  return (
    <Button type="button" variant="outline" disabled={isDownloading} onClick={() => download(year)} {...props}>
      {isDownloading ? <LoadingIndicator label="正在下载" /> : <DownloadSimpleIcon aria-hidden />}
      {children}
    </Button>
  )
}
