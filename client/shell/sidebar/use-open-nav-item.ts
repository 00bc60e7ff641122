import { useNavigate } from 'react-router'
import { useSidebar } from '#client/ui/sidebar.tsx'
import { isExternalHref, openExternalUrl } from '../site-links.ts'

/** Opens a menu entry; on a phone the menu then makes room for the page. */
export function useOpenNavItem(): (url: string) => void {
  const navigate = useNavigate()
  const { setOpenMobile } = useSidebar()
  return (url) => {
    setOpenMobile(false)
    if (isExternalHref(url)) openExternalUrl(url)
    else void navigate(url)
  }
}
