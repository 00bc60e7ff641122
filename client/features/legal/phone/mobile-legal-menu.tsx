/*
 * Offers the legal tools on a phone, as a menu from which one tool at a time opens on the whole
 * screen. The tab in the address links the two: menu rows point to it, and the chosen tool is
 * looked up by it. Both go by the list from useLegalTools, so a tool that isn't offered has no row
 * and no body.
 */
import { ChatCircleTextIcon } from '@phosphor-icons/react/ChatCircleText'
import { EnvelopeSimpleIcon } from '@phosphor-icons/react/EnvelopeSimple'
import { FilesIcon } from '@phosphor-icons/react/Files'
import { MagicWandIcon } from '@phosphor-icons/react/MagicWand'
import { SealCheckIcon } from '@phosphor-icons/react/SealCheck'
import { SquaresFourIcon } from '@phosphor-icons/react/SquaresFour'
import { useSearchParams } from 'react-router'
import { usePageTitle } from '#client/shell/header/header-actions.tsx'
import { type MenuGroup, MenuGroups } from '#client/shell/phone/menu-groups.tsx'
import { MenuWithTools } from '#client/shell/phone/menu-with-tools.tsx'
import { PhonePage } from '#client/shell/phone/phone-page.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { type LegalTool, useLegalTools } from '../legal-tools.ts'

/**
 * Gives only the order, the line of description and the icon. The label comes from the offered
 * tool, so it is worded in one place.
 */
const LegalToolMenu = [
  { tab: 'generator', line: '智能生成各类商业合同模板', icon: MagicWandIcon },
  { tab: 'review', line: 'AI 审查合同条款与风险', icon: SealCheckIcon },
  { tab: 'contracts', line: '合同管理与归档查询', icon: FilesIcon },
  { tab: 'compliance', line: '合规问答：财税法规智能问答与解读', icon: ChatCircleTextIcon },
  { tab: 'demand', line: '生成规范的催款函文书', icon: EnvelopeSimpleIcon },
]

const addressOf = (tab: string) => `/legal?tab=${tab}`
/**
 * A tab that is unknown or not offered gets the general title instead of an empty one.
 */
const titleIn = (offered: readonly LegalTool[], tab: string) =>
  offered.find(({ value }) => value === tab)?.label ?? '法务工具'

/** The legal tools, one at a time on the whole of a phone. */
export default function MobileLegalMenu() {
  const offered = useLegalTools()
  return (
    <MenuWithTools menu={<Menu />} titleOf={(tab) => titleIn(offered, tab)}>
      {(tab, done) => <Tool tab={tab} onDone={done} />}
    </MenuWithTools>
  )
}

function Menu() {
  const offered = useLegalTools()
  const mayUse = (tab: string) => offered.some(({ value }) => value === tab)
  // Tools that aren't offered are dropped first, so the general title isn't needed for a row here.
  // The tab itself is left out of the row and lives on in its address.
  const rows = LegalToolMenu.filter(({ tab }) => mayUse(tab)).map(({ tab, ...row }) => ({
    ...row,
    label: titleIn(offered, tab),
    to: addressOf(tab),
  }))
  // Its link leads to the generator, so the group is shown only to those who are offered that
  // tool.
  const all: MenuGroup = {
    title: '全部功能',
    rows: [{ label: '查看全部法务工具', to: addressOf('generator'), icon: SquaresFourIcon }],
  }
  return (
    <PhonePage>
      <MenuGroups groups={[{ title: '法务工具', rows }, ...(mayUse('generator') ? [all] : [])]} />
    </PhonePage>
  )
}

/**
 * Without a matching tool the page stays empty under its general title. The hooks run in either
 * case, as React demands the same calls on every render.
 */
function Tool({ tab, onDone }: { tab: string; onDone: () => void }) {
  const offered = useLegalTools()
  const Body = offered.find(({ value }) => value === tab)?.Body
  const setParameters = useSearchParams()[1]
  usePageTitle(titleIn(offered, tab))
  const close = () => {
    onDone()
    // Replaces all parameters, so a contract or obligation named in the address is dropped and the
    // contracts open without it.
    setParameters({ tab: 'contracts' })
  }
  return (
    <PageContainer>
      {Body && <Body onClose={close} />}
      <div aria-hidden data-mobile-dock-clearance="true" className="h-4" />
    </PageContainer>
  )
}
