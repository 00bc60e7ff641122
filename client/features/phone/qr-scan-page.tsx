/*
 * Lets a phone confirm the sign-in of a computer by scanning a code, and tells how it went. One
 * state drives the page: it starts at idle, goes to scanning on a tap, and from there to success,
 * to error or back to idle. Idle explains the steps and offers the scan, and Outcome serves both
 * endings. The scan and the confirmation themselves happen inside confirmScannedLogin, which this
 * page merely awaits.
 */
import { CheckIcon } from '@phosphor-icons/react/Check'
import { QrCodeIcon } from '@phosphor-icons/react/QrCode'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { useEffect, useState } from 'react'
import { confirmScannedLogin } from '#client/core/auth/confirm-scanned-login.ts'
import { detectPlatform } from '#client/core/platform/platform.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { ownWords } from '#domain/failures.ts'

/**
 * Shown numbered by position, so the order counts. The texts are also the React keys and must
 * differ from each other.
 */
const steps = [
  '在电脑浏览器打开 Zelmora登录页面',
  '点击下方的扫描按钮',
  '将摄像头对准电脑屏幕上的二维码',
  '电脑端将自动以您的身份登录',
]

/**
 * The message belongs to the error alone, so it can be read only after `at` has been checked.
 */
type State = { at: 'idle' | 'scanning' | 'success' } | { at: 'error'; message: string }

/** Signs a computer in by the code on its sign-in page. */
export default function MobileQrScan() {
  // The cleanup below spares a scan under way because its promise has yet to settle and will then
  // set the state itself. Going back to idle would offer the scan button while the first scan
  // still runs.
  const [state, setState] = useState<State>({ at: 'idle' })
  // The page is kept when it is left: whoever comes back begins anew.
  useEffect(() => () => setState((last) => (last.at === 'scanning' ? last : { at: 'idle' })), [])
  // A failed scan ends as a state and not as a rejection, which is why the caller can drop the
  // promise with `void`.
  const scan = async () => {
    setState({ at: 'scanning' })
    try {
      const outcome = await confirmScannedLogin()
      // An outcome other than 'confirmed' that does not throw counts as no failure: the page goes
      // back to its start without a message.
      setState({ at: outcome === 'confirmed' ? 'success' : 'idle' })
    } catch (error) {
      // Stored with the state because the failure screen shows it as its title.
      setState({ at: 'error', message: ownWords(error, '扫描失败，请重试') })
    }
  }
  // `at` has one value at a time, so just one of the four blocks is shown. Beginning again leads
  // to idle and not straight into a scan, so the next scan takes another tap.
  return (
    <PageContainer className="flex min-h-full max-w-xl flex-col gap-5">
      {state.at === 'idle' && <Idle onScan={() => void scan()} />}
      {state.at === 'scanning' && (
        <p role="status" className="m-auto grid justify-items-center gap-3 text-muted-foreground">
          <LoadingIndicator size="large" tone="primary" />
          正在处理...
        </p>
      )}
      {state.at === 'success' && (
        <Outcome title="登录成功" again="再扫一个" onAgain={() => setState({ at: 'idle' })}>
          电脑端已自动登录，可以开始使用了
        </Outcome>
      )}
      {state.at === 'error' && (
        <Outcome title={state.message} isFailure again="重新扫描" onAgain={() => setState({ at: 'idle' })} />
      )}
    </PageContainer>
  )
}

/**
 * Without a barcode scanner on the platform a notice takes the place of the button, and since that
 * button is what starts a scan here, none can begin.
 */
const Idle = ({ onScan }: { onScan: () => void }) => (
  <>
    <div className="grid gap-1 pt-2 text-center">
      <h2 className="font-semibold text-lg">扫码登录电脑端</h2>
      <p className="text-muted-foreground text-sm">打开电脑端 Zelmora登录页，扫描页面上的二维码</p>
    </div>
    <Card className="shrink-0 p-3">
      <h3 className="mb-2 font-semibold text-base">使用说明</h3>
      <ol className="grid gap-2 text-sm">
        {steps.map((step, place) => (
          <li key={step} className="flex gap-2.5">
            <span className="flex size-5 shrink-0 items-center justify-center rounded-full bg-muted text-muted-foreground text-xs tabular-nums">
              {place + 1}
            </span>
            {step}
          </li>
        ))}
      </ol>
    </Card>
    {detectPlatform().barcodeScanner ? (
      <ScanButton onClick={onScan} />
    ) : (
      <Alert className="border-warning/40 bg-warning/10">
        <AlertDescription>
          当前平台不支持调用相机扫码，请在电脑端登录页使用手机相机扫码，或直接在电脑端输入账号密码登录
        </AlertDescription>
      </Alert>
    )}
  </>
)

/**
 * Each entry draws one corner: a small square pinned there, with borders on its two outer sides
 * and the outer angle rounded. The class names are written out in full because Tailwind finds them
 * by reading the source; names put together at run time would get no styles.
 */
const corners = [
  'top-0 left-0 border-t-3 border-l-3 rounded-tl-overlay',
  'top-0 right-0 border-t-3 border-r-3 rounded-tr-overlay',
  'bottom-0 left-0 border-b-3 border-l-3 rounded-bl-overlay',
  'right-0 bottom-0 border-r-3 border-b-3 rounded-br-overlay',
]

/** Drawn as the frame that the camera will show. */
const ScanButton = ({ onClick }: { onClick: () => void }) => (
  <button
    type="button"
    onClick={onClick}
    className="focus-ring relative m-auto grid size-60 max-w-full shrink-0 place-content-center justify-items-center gap-3 rounded-overlay text-primary"
  >
    {corners.map((corner) => (
      <span key={corner} aria-hidden className={cn('absolute size-10 border-primary', corner)} />
    ))}
    <QrCodeIcon aria-hidden className="size-20" weight="duotone" />
    <span className="font-medium text-base">点击扫描二维码</span>
  </button>
)

/**
 * Serves success and failure alike, with isFailure choosing colours, icon, button style and role.
 */
interface OutcomeProps {
  title: string
  isFailure?: boolean
  /** On the button that begins anew. */
  again: string
  onAgain: () => void
  children?: string
}

/**
 * The role decides how a screen reader tells the outcome: an alert interrupts, a status waits for
 * its turn.
 */
const Outcome = ({ title, isFailure = false, again, onAgain, children }: OutcomeProps) => (
  <>
    <div role={isFailure ? 'alert' : 'status'} className="my-auto grid justify-items-center gap-3 text-center">
      <span
        className={cn(
          'flex size-16 items-center justify-center rounded-full',
          isFailure ? 'bg-destructive/10 text-destructive' : 'bg-success/10 text-success',
        )}
      >
        {isFailure ? (
          <WarningCircleIcon aria-hidden className="size-8" />
        ) : (
          <CheckIcon aria-hidden className="size-8" />
        )}
      </span>
      <h2 className={cn('font-semibold text-lg', isFailure && 'text-destructive')}>{title}</h2>
      {children && <p className="text-muted-foreground text-sm">{children}</p>}
    </div>
    <Button type="button" variant={isFailure ? 'default' : 'outline'} onClick={onAgain}>
      {again}
    </Button>
  </>
)
