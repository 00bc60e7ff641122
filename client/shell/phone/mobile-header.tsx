import { ArrowLeftIcon } from '@phosphor-icons/react/ArrowLeft'
import { DotsThreeIcon } from '@phosphor-icons/react/DotsThree'
import { createPath, useNavigate } from 'react-router'
import { Button } from '#client/ui/button.tsx'
import { useSplitViewAvailable } from '#client/ui/page-place.tsx'
import { SidebarTrigger } from '#client/ui/sidebar.tsx'
import { useLayoutClass } from '#client/ui/use-layout-class.ts'
import { headerFor } from '#domain/pages.ts'
import { listBeside } from '#domain/phone/header.ts'
import { useAddress } from '../address.tsx'
import { AssistantButton, CompanyLink, SearchButton } from '../header/app-header.tsx'
import { useHeaderActions } from '../header/header-actions.tsx'
import { useHeardPage } from '../header/use-heard-page.ts'
import { useNavContext } from '../menus/use-nav-context.ts'
import { asWholePage, opensTool, resolveMobilePage } from '../pages.ts'
import { goBackTo, wayBackFrom } from './way-back.ts'

function BackButton({ to }: { to: string }) {
  const navigate = useNavigate()
  return (
    <Button type="button" variant="ghost" size="icon" aria-label="返回" onClick={() => goBackTo(to, navigate)}>
      <ArrowLeftIcon aria-hidden className="size-5" />
    </Button>
  )
}

/** The page behind a phone's screen can do more; it opens at phone size, with the same record and filters. */
function MoreButton() {
  const address = useAddress()
  const navigate = useNavigate()
  const screen = resolveMobilePage(address)
  if (!screen || opensTool(address) || screen.isComplete(address.pathname)) return null
  return (
    <Button
      type="button"
      variant="ghost"
      size="icon"
      aria-label="更多操作"
      onClick={() => void navigate(createPath(address), { state: asWholePage })}
    >
      <DotsThreeIcon aria-hidden className="size-5" weight="bold" />
    </Button>
  )
}

/** The bar of phones and tablets has a way back, or leads to all pages. */
export default function MobileHeader() {
  const address = useAddress()
  const context = useNavContext()
  const isTablet = useLayoutClass() === 'regular'
  const pathname = useSplitViewAvailable() ? listBeside(address.pathname) : address.pathname
  const { actions, title } = useHeaderActions()
  const heading = useHeardPage(pathname)
  const back = wayBackFrom({ ...address, pathname }, context)
  return (
    <header className="@container flex h-14 shrink-0 items-center border-b bg-background px-1 sideways:h-12 md:gap-2 md:pr-page-x">
      {back ? <BackButton to={back} /> : !isTablet && <SidebarTrigger aria-label="菜单" />}
      <div className="ml-1 flex min-w-0 flex-1 items-center gap-2.5 max-md:flex-col max-md:items-start max-md:gap-0 md:first:ml-3">
        <CompanyLink />
        <span aria-hidden className="text-input max-md:hidden">
          /
        </span>
        <h1
          ref={heading}
          className="truncate text-sm outline-none max-md:max-w-full max-md:font-semibold max-md:text-base max-md:leading-6"
        >
          {title ?? headerFor(pathname).name}
        </h1>
      </div>
      <SearchButton />
      {!actions && <AssistantButton pathname={address.pathname} />}
      <MoreButton />
      {actions && <div className="flex shrink-0 items-center gap-2">{actions}</div>}
    </header>
  )
}
