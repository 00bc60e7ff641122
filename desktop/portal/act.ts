import type { Page } from 'playwright-core'
import type { PortalActionCommand } from '#domain/agent/local/desktop.ts'
import { isForThePersonAlone, validatePortalAction } from '#domain/agent/portal/portal.ts'
import { beginningOf } from '#domain/text.ts'
import type { Proposed } from '../approval.ts'
import { elementAt, type Point, wordsOf } from './control.ts'

function pointOf(target: string): Point {
  const [, x, y] = /^\w+:(-?\d+(?:\.\d+)?),(-?\d+(?:\.\d+)?)$/.exec(target) ?? []
  if (x === undefined) throw new Error('无法识别门户坐标，请重新执行当前步骤')
  return { x: Number(x), y: Number(y) }
}

/** Pictures hold the whole page: goes where a place on them stands, as a person would, and tells it from there. */
const comeTo = (page: Page, place: Point): Promise<Point> =>
  page.evaluate(({ x, y }) => {
    const isInView = x >= scrollX && x < scrollX + innerWidth && y >= scrollY && y < scrollY + innerHeight
    if (!isInView) scrollTo({ left: x - innerWidth / 2, top: y - innerHeight / 2, behavior: 'instant' })
    return { x: x - scrollX, y: y - scrollY }
  }, place)

const sentences: Record<PortalActionCommand['kind'], (place: string, text: string) => string> = {
  click: (place) => `点击${place}`,
  type: (place, text) => `在${place}填入：${text}`,
  hover: (place) => `将鼠标移到${place}`,
  scroll: () => '滚动页面',
}

/**
 * Shows the person what is about to happen, and gives the act itself once they have agreed. Whoever named the place has
 * read a stranger's page: what stands there is asked of the portal itself.
 */
export async function prepareAct(
  page: Page,
  action: PortalActionCommand,
  isAgreed: (proposed: Proposed) => Promise<boolean>,
): Promise<() => Promise<void>> {
  const { kind, semantic, text = '' } = validatePortalAction({ ...action, expectedPage: action.semantic })
  const point = kind === 'scroll' ? pointOf(action.target) : await comeTo(page, pointOf(action.target))
  const look = async () => (kind === 'scroll' ? page.url() : wordsOf(await elementAt(page, point)))
  const words = await look()
  const name = words ? `「${beginningOf(words, 100)}」` : `图中标出的位置（${semantic}）`
  if (isForThePersonAlone(words)) throw new Error(`${name}只能由您本人在税务门户中操作`)
  const asked = { title: '在税务门户中执行这一步？', act: sentences[kind](name, text) }
  if (!(await isAgreed({ ...asked, ...(await pictureOf(page, kind === 'scroll' ? undefined : point)) }))) {
    throw new Error('您没有确认这一步，税务门户没有任何改动')
  }
  if ((await look()) !== words) throw new Error('税务门户页面刚才发生了变化，请重新执行当前步骤')
  return async () => {
    await acts[kind](page, point, text)
    await settle(page)
  }
}

const acts: Record<PortalActionCommand['kind'], (page: Page, point: Point, text: string) => Promise<void>> = {
  click: (page, { x, y }) => page.mouse.click(x, y),
  hover: (page, { x, y }) => page.mouse.move(x, y),
  scroll: async (page, { x, y }) => {
    const { width, height } = await sizeOf(page)
    await page.mouse.move(width / 2, height / 2)
    await page.mouse.wheel(x, y)
  },
  type: async (page, point, text) => {
    const input = await elementAt(page, point)
    await input.fill(text, { timeout: 5000 }).catch((cause: unknown) => {
      throw new Error('该位置不能填写，请在税务门户中手工填写', { cause })
    })
    // Forms take notice when the person leaves the field.
    await input.evaluate(() => (document.activeElement as HTMLElement | null)?.blur())
  },
}

const sizeOf = (page: Page) => page.evaluate(() => ({ width: innerWidth, height: innerHeight }))

const view = { width: 512, height: 200 }

/** What the person sees around the place. */
async function pictureOf(page: Page, point?: Point): Promise<Pick<Proposed, 'picture' | 'spot'>> {
  const { width, height } = await sizeOf(page)
  const within = (wanted: number, most: number) => Math.round(Math.min(Math.max(wanted, 0), Math.max(most, 0)))
  const middle = point ?? { x: width / 2, y: height / 2 }
  const x = within(middle.x - view.width / 2, width - view.width)
  const y = within(middle.y - view.height / 2, height - view.height)
  const picture = await page.screenshot({ scale: 'css', clip: { x, y, ...view } })
  return {
    picture: `data:image/png;base64,${picture.toString('base64')}`,
    ...(point && { spot: { x: point.x - x, y: point.y - y } }),
  }
}

/** A page takes a moment to begin with what an act has set off, and then may load. */
async function settle(page: Page): Promise<void> {
  await new Promise((done) => setTimeout(done, 300))
  await page.waitForLoadState('networkidle', { timeout: 5000 }).catch(() => undefined)
}
