/*
 * Draws a modal notice that the terms and the privacy policy have changed, with links to both
 * texts and two answers. It keeps no state: each answer goes to an action of the auth context, and
 * the dialog is gone once its parent no longer renders it. Agreeing waits on acceptTerms and hands
 * a rejection to reportError, so the user can press again; declining starts signOut and ignores
 * its result.
 */
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { reportError } from '#client/core/errors/report.ts'
import { ExternalLink } from '#client/shell/external-link.tsx'
import { docsUrl } from '#client/shell/site-links.ts'
import { Button } from '#client/ui/button.tsx'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'

const link = 'font-medium text-primary underline underline-offset-4'

/** Shown while the signed-in user hasn't accepted the present terms; only an answer closes it. */
export default function TermsUpdateDialog() {
  // Throws outside an AuthProvider, so the dialog has to be rendered below one.
  const { acceptTerms, signOut } = useAuth()
  // `open` is constant and comes without a change handler, and a press outside is cancelled, so
  // neither can dismiss the question.
  return (
    <Dialog open>
      <DialogContent className="sm:max-w-md" onInteractOutside={(event) => event.preventDefault()}>
        <DialogHeader>
          <DialogTitle className="flex items-center gap-2">
            <FileTextIcon aria-hidden className="size-5 text-primary" />
            服务协议已更新
          </DialogTitle>
          <DialogDescription>
            我们更新了《服务协议》和《隐私政策》。继续使用本服务，即表示您同意最新版本的协议内容。
          </DialogDescription>
        </DialogHeader>
        <div className="space-y-2 text-muted-foreground text-sm">
          <p>主要更新内容：</p>
          <ul className="list-disc space-y-1 pl-5">
            <li>完善个人信息处理说明（符合《个人信息保护法》要求）</li>
            <li>更新数据存储与跨境传输条款</li>
            <li>补充用户权利保障说明</li>
          </ul>
          <p>
            您可以查阅完整的{' '}
            <ExternalLink className={link} href={docsUrl('/legal/terms.html')}>
              服务协议
            </ExternalLink>{' '}
            与{' '}
            <ExternalLink className={link} href={docsUrl('/legal/privacy.html')}>
              隐私政策
            </ExternalLink>
            。
          </p>
        </div>
        <div className="grid gap-2">
          <Button type="button" onClick={() => acceptTerms().catch(reportError)}>
            同意并继续
          </Button>
          <Button type="button" variant="ghost" className="text-muted-foreground" onClick={() => void signOut()}>
            不同意，退出登录
          </Button>
        </div>
      </DialogContent>
    </Dialog>
  )
}
