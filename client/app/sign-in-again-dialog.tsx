/*
 * Shows a dialog with two ways on: give up the changes through leaveInterruptedPage, or sign in
 * through a link that opens a new window. The texts come in Chinese and English, chosen by
 * siteText.
 */
import { leaveInterruptedPage } from '#client/core/auth/session.ts'
import { siteText } from '#client/core/site-text.ts'
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '#client/ui/alert-dialog.tsx'
import { Button } from '#client/ui/button.tsx'

/** Stands over a page with unsaved work whose session has ended, and goes once its user has signed in again. */
export default function SignInAgainDialog() {
  // The dialog is held open by a constant and keeps no state, so it disappears only when whoever
  // renders it takes it away. The sign-in link has to open elsewhere: following it in this window
  // would unload the page and lose the unsaved work.
  return (
    <AlertDialog open>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>
            {siteText('登录状态已失效，请重新登录', 'Your session has ended. Please sign in again.')}
          </AlertDialogTitle>
          <AlertDialogDescription>
            {siteText(
              '这里还有未保存的内容。请在新窗口登录同一账号，再回到这里继续。',
              'This page holds unsaved changes. Sign in with the same account in a new window, then come back here.',
            )}
          </AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel onClick={leaveInterruptedPage}>
            {siteText('放弃更改', 'Discard changes')}
          </AlertDialogCancel>
          <Button asChild>
            <a href="/auth?reason=session-expired" target="_blank" rel="noopener">
              {siteText('重新登录', 'Sign in')}
            </a>
          </Button>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}
