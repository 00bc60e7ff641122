/*
 * Signs a computer in by scanning the code on its sign-in page, and tells how that went. The scan
 * button, a success line or a note that the platform can't scan is shown, depending on the last
 * outcome and on whether detectPlatform offers a barcode scanner.
 */
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { useState } from 'react'
import { confirmScannedLogin } from '#client/core/auth/confirm-scanned-login.ts'
import { detectPlatform } from '#client/core/platform/platform.ts'
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { ownWords } from '#domain/failures.ts'
import { SettingsCard } from './settings-card.tsx'

/** In the phone shell: signs a computer in by the code on its sign-in page. */
export function QrConfirmCard() {
  // Kept apart from isConfirmed: this one lasts as long as a scan, the other until the person asks
  // for another.
  const [isScanning, setScanning] = useState(false)
  const [isConfirmed, setConfirmed] = useState(false)

  const scan = async () => {
    setScanning(true)
    setConfirmed(false)
    try {
      const outcome = await confirmScannedLogin()
      // Only 'empty' is told as an error. Any other outcome short of 'confirmed' ends without a
      // message.
      if (outcome === 'empty') toast('未能读取二维码内容', { variant: 'error' })
      if (outcome !== 'confirmed') return
      setConfirmed(true)
      toast('电脑端登录成功', { variant: 'success' })
    } catch (error) {
      // The fallback sentence is for errors that bring no words of their own to show.
      toast(ownWords(error, '操作失败，请重试'), { variant: 'error' })
    } finally {
      // Runs after the early return as well, so the button comes back however the scan ended.
      setScanning(false)
    }
  }
  return (
    <SettingsCard title="扫码登录电脑端" description="打开电脑端登录页，扫描页面上的二维码，完成网页端登录">
      {isConfirmed ? (
        <div className="flex items-center gap-2">
          <CheckCircleIcon aria-hidden weight="fill" className="size-5 text-success" />
          电脑端已登录成功
          <Button variant="ghost" size="sm" onClick={() => setConfirmed(false)}>
            再扫一个
          </Button>
        </div>
      ) : detectPlatform().barcodeScanner ? (
        <Button variant="outline" className="justify-self-start" disabled={isScanning} onClick={scan}>
          {isScanning && <LoadingIndicator label="扫描中..." />}
          {isScanning ? '扫描中...' : '扫描二维码'}
        </Button>
      ) : (
        <p className="text-sm text-warning">当前平台不支持调用相机扫码，请在电脑端登录页输入账号密码登录</p>
      )}
    </SettingsCard>
  )
}
