import { ArrowClockwiseIcon } from '@phosphor-icons/react/ArrowClockwise'
import { SpinnerGapIcon } from '@phosphor-icons/react/SpinnerGap'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { Component, type ErrorInfo, type ReactNode, useEffect } from 'react'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { forgetFailedPages } from '../lazy-page.ts'
import { isStaleChunkError, recoverFromStaleChunk } from './reload-guard.ts'

interface Props {
  children: ReactNode
  fallback?: ReactNode
}

interface State {
  hasError: boolean
  error?: Error
  errorInfo?: string
  showDetails: boolean
  recoveringFromStaleChunk: boolean
}

const working: State = {
  hasError: false,
  error: undefined,
  errorInfo: undefined,
  showDetails: false,
  recoveringFromStaleChunk: false,
}

export class ErrorBoundary extends Component<Props, State> {
  override state = working

  static getDerivedStateFromError(error: Error): Partial<State> {
    return { hasError: true, error, showDetails: false }
  }

  override componentDidCatch(error: Error, { componentStack }: ErrorInfo) {
    console.error('[ErrorBoundary] Caught error:', error)
    console.error('[ErrorBoundary] Component stack:', componentStack)
    forgetFailedPages()
    const givenUp = () => this.setState({ recoveringFromStaleChunk: false })
    const recovering = isStaleChunkError(error) && recoverFromStaleChunk(givenUp)
    if (recovering) this.setState({ recoveringFromStaleChunk: true })
    else this.setState({ errorInfo: componentStack ?? undefined })
  }

  handleRetry = () => this.setState(working)
  toggleDetails = () => this.setState(({ showDetails }) => ({ showDetails: !showDetails }))

  override render() {
    if (this.state.recoveringFromStaleChunk) return <UpdateNotice />
    if (!this.state.hasError) return this.props.children
    if (this.props.fallback !== undefined) return this.props.fallback
    // The network may go while somebody works, and the next page wasn't fetched yet: nothing is broken.
    if (isStaleChunkError(this.state.error) && !navigator.onLine) return <OutOfReach onRetry={this.handleRetry} />
    return <Failure {...this.state} onRetry={this.handleRetry} onToggleDetails={this.toggleDetails} />
  }
}

const centred = 'flex h-full min-h-96 w-full flex-col items-center justify-center gap-3 bg-background p-4'

function UpdateNotice() {
  return (
    <div role="status" className={centred}>
      <SpinnerGapIcon aria-hidden className="size-6 text-primary motion-safe:animate-spin" />
      <p className="text-sm text-muted-foreground">检测到版本更新，正在载入最新版本…</p>
    </div>
  )
}

/** Opens by itself as soon as there is a network again. */
function OutOfReach({ onRetry }: { onRetry: () => void }) {
  useEffect(() => {
    window.addEventListener('online', onRetry)
    return () => window.removeEventListener('online', onRetry)
  }, [onRetry])
  return (
    <div role="alert" className={centred}>
      <WarningCircleIcon aria-hidden className="size-6 text-muted-foreground" />
      <p className="text-center text-muted-foreground text-sm">网络已断开，此页面尚未载入。恢复连接后会自动打开。</p>
      <Button type="button" variant="outline" size="sm" onClick={onRetry}>
        重试
      </Button>
    </div>
  )
}

function Failure(props: State & { onRetry: () => void; onToggleDetails: () => void }) {
  const { error, errorInfo, showDetails, onRetry, onToggleDetails } = props
  return (
    <div className={centred}>
      <Alert variant="destructive" className="max-w-xl">
        <WarningCircleIcon aria-hidden />
        <AlertTitle>出错了</AlertTitle>
        <AlertDescription className="space-y-3">
          <p>发生了意外错误,请尝试刷新页面。如果问题持续存在,请联系客服。</p>
          {error && (
            <div className="space-y-2">
              <div className="flex items-center justify-between">
                <span>错误详情:</span>
                <Button type="button" variant="ghost" size="sm" aria-expanded={showDetails} onClick={onToggleDetails}>
                  <span aria-hidden>{showDetails ? '▾' : '▸'}</span>
                  {showDetails ? '隐藏' : '查看'}
                </Button>
              </div>
              <p className="font-mono text-xs break-words text-destructive">
                {error.name}: {error.message}
              </p>
              {showDetails && error.stack && <Stack title="错误堆栈：" text={error.stack} />}
              {showDetails && errorInfo && <Stack title="组件堆栈：" text={errorInfo} />}
            </div>
          )}
          <Button type="button" variant="outline" size="sm" onClick={onRetry}>
            <ArrowClockwiseIcon aria-hidden />
            重试
          </Button>
        </AlertDescription>
      </Alert>
    </div>
  )
}

const Stack = ({ title, text }: { title: string; text: string }) => (
  <div>
    <p>{title}</p>
    <pre className="max-h-40 overflow-auto rounded-sm bg-muted p-2 text-xs whitespace-pre-wrap text-foreground">
      {text}
    </pre>
  </div>
)
