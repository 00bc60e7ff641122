import { LandingNav } from './nav/landing-nav.tsx'
import { seoPresets, useSEO } from './seo.ts'
import { MainFooter } from './site-footer.tsx'

export default function LandingPage() {
  useSEO(seoPresets.landing)
  return (
    <div data-testid="main-landing-page" lang="zh-CN" className="min-h-dvh bg-background pt-14">
      <LandingNav />
      <MainFooter />
    </div>
  )
}
