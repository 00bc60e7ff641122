import { lazyPage, phoneScreen } from '#client/shell/lazy-page.ts'
import type { Screens } from '#client/shell/pages.ts'
import type { taxPages } from '#domain/tax/pages.ts'

const taxTool = lazyPage(() => import('./jurisdiction-tax-route.tsx'))
const calendar = () => import('./calendar/calendar-todos.tsx')

export const taxScreens = {
  '/tax': lazyPage(() => import('./center/tax-center-page.tsx')),
  '/tax-calculator': taxTool,
  '/tax-filing-forms': taxTool,
  '/tax-advanced': taxTool,
  '/calendar-todos': lazyPage(calendar),
  '/tax-calendar': lazyPage(
    calendar,
    phoneScreen(() => import('./calendar/phone/mobile-tasks.tsx')),
  ),
  '/related-party-compliance': lazyPage(() => import('./related-parties/related-party-compliance-page.tsx')),
  '/hk-profits-tax-workpapers': lazyPage(() => import('./workpapers/hk-profits-tax-workpapers-page.tsx')),
  '/mo-complementary-tax-workpapers': lazyPage(() => import('./workpapers/mo-complementary-tax-workpapers-page.tsx')),
} satisfies Screens<typeof taxPages>

export const usTaxIntake = lazyPage(() => import('./us/us-tax-intake-page.tsx'))
