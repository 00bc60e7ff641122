import { CopyIcon } from '@phosphor-icons/react/Copy'
import { copyText } from '#client/core/copy-text.ts'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'

/** Stands only until the page is left: nobody can look the token up again. */
export const InvitationToken = ({ token }: { token: string }) => (
  // Its button may stand far below.
  <Alert ref={(notice) => notice?.scrollIntoView({ block: 'nearest' })}>
    <AlertTitle>一次性关联邀请</AlertTitle>
    <AlertDescription className="grid gap-2">
      请通过受控渠道交给对方工作区管理员；此令牌只显示一次。
      <div className="flex flex-wrap items-start gap-2">
        <code className="min-w-0 flex-1 basis-64 select-all break-all rounded-control-web border bg-muted/50 px-3 py-1.5 font-mono text-sm">
          {token}
        </code>
        <Button type="button" variant="outline" onClick={() => void copyText(token, '令牌已复制')}>
          <CopyIcon aria-hidden />
          复制令牌
        </Button>
      </div>
    </AlertDescription>
  </Alert>
)
