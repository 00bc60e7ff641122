/*
 * Tells that an address has no page and logs the path. The way back is a plain anchor, so it loads
 * the app anew instead of going through the router.
 */
import { useEffect } from 'react'
import { useLocation } from 'react-router'
import { siteText } from '#client/core/site-text.ts'
import { cn } from '#client/ui/cn.ts'
import { PageTitle } from './page-title.tsx'

/** For an address without a page: on its own for visitors, and in the frame for people at work. */
export function NotFoundPage({ isFramed = false }: { isFramed?: boolean }) {
  const { pathname } = useLocation()
  // A document should have one main landmark, so within the frame this is a mere div.
  const Frame = isFramed ? 'div' : 'main'
  // Logged in an effect, so that another render with the same path doesn't log it again.
  useEffect(() => {
    console.error('404 Error: User attempted to access non-existent route:', pathname)
  }, [pathname])
  return (
    <Frame
      className={cn(
        'flex flex-col items-center justify-center gap-2 bg-muted p-4 text-center',
        isFramed ? 'h-full' : 'min-h-dvh',
      )}
    >
      {isFramed ? (
        <h1 className="font-bold text-4xl">404</h1>
      ) : (
        <PageTitle name={siteText('页面不存在', 'Page not found')} className="font-bold text-4xl">
          404
        </PageTitle>
      )}
      <p className="text-muted-foreground">{siteText('抱歉，页面不存在', 'This page does not exist.')}</p>
      <a href="/" className="mt-2 font-medium text-primary underline-offset-4 hover:underline">
        {siteText('返回首页', 'Back to the first page')}
      </a>
    </Frame>
  )
}
