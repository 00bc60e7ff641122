/*
 * Shows the public request form, sends what was typed together with the campaign details from the
 * address, and swaps the whole page for a receipt once that has succeeded. `step` decides which
 * view is drawn and `failure` holds the text of the last failed try. The form's state belongs to
 * the page component, not to RequestForm, so it outlasts the swap and has to be emptied before the
 * visitor comes back for another request.
 */
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { type MouseEvent, useState } from 'react'
import { Link, useNavigate, useSearchParams } from 'react-router'
import { useWrite } from '#client/core/query/use-write.ts'
import { siteWidth } from '#client/features/site/index.ts'
import { BrandMark } from '#client/shell/brand-mark.tsx'
import { SiteBranding } from '#client/shell/site-branding.ts'
import { useSavedForm } from '#client/shell/use-saved-form.ts'
import { useWindowTitle } from '#client/shell/use-window-title.ts'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { ownWords } from '#domain/failures.ts'
import type { FormStart } from '#domain/inputs.ts'
import { publicInquiriesApi } from '#domain/inquiries/api.ts'
import { NewInquiry } from '#domain/inquiries/new-inquiry.ts'
import { campaignIn } from './campaign.ts'
import { RequestForm, type TypedInquiry } from './request-form.tsx'

const services = ['需求诊断与方案设计', '系统开发与数据集成', '上线运营与持续迭代']

/**
 * Text fields start as '' and not undefined, which keeps their inputs controlled. The last three
 * have no field in the form: they stay undefined here, and campaignIn supplies them at sending.
 * The same object empties the form after a success.
 */
const start = {
  inquiry_type: 'enterprise_ai_transformation',
  contact_name: '',
  company_name: '',
  contact_phone: '',
  contact_email: '',
  contact_channel: '',
  start_timing: '',
  project_stage: '',
  budget_range: '',
  description: '',
  contact_consent: false,
  source: undefined,
  campaign_slug: undefined,
  invite_code: undefined,
} as const satisfies FormStart<TypedInquiry>

/** The button that had the focus is gone, so the heading takes it and is read out. */
const takeFocus = (heading: HTMLElement | null) => heading?.focus()

/**
 * The heading takes the focus only on the way back from the receipt; on a first visit the focus is
 * left alone. takeFocus is defined outside the component because React calls a ref function again
 * whenever its identity changes, so an inline one would pull the focus back on each render.
 * tabIndex -1 lets a script focus the heading without making it a tab stop.
 */
const Introduction = ({ takesFocus }: { takesFocus: boolean }) => (
  <div className="grid gap-4 self-start lg:sticky lg:top-10">
    <p className="font-medium text-primary text-sm">Zelmora 企业 AI 交付</p>
    <h1
      ref={takesFocus ? takeFocus : null}
      tabIndex={-1}
      className="font-semibold text-3xl leading-snug tracking-tight outline-none md:text-[2.375rem] md:leading-[1.3]"
    >
      <span className="inline-block">让 AI 真正</span>
      <span className="inline-block">进入业务现场。</span>
    </h1>
    <p className="text-pretty text-base text-muted-foreground leading-relaxed">
      我们帮助企业做定制软件、落地 AI 场景，也派工程师到现场交付：从第一个验证过的版本，一直到持续运营。
    </p>
    <ol className="grid lg:mt-2">
      {services.map((service, index) => (
        <li key={service} className="flex gap-3 border-t py-2 font-medium text-sm last:border-b lg:py-3">
          <span className="text-primary tabular-nums">{index + 1}</span>
          {service}
        </li>
      ))}
    </ol>
  </div>
)

const Received = ({ onMore }: { onMore: () => void }) => (
  <main lang="zh-CN" className="grid min-h-dvh place-items-center bg-primary px-5 py-10">
    <Card className="grid w-full max-w-md justify-items-center gap-3 p-8 text-center">
      <CheckCircleIcon aria-hidden weight="fill" className="size-10 text-success" />
      <h1 ref={takeFocus} tabIndex={-1} className="font-semibold text-xl tracking-tight outline-none">
        已收到你的合作需求
      </h1>
      <p className="text-pretty text-muted-foreground text-sm leading-relaxed">
        我们会在工作时间联系你，进一步了解业务目标、交付节奏和预算范围。
      </p>
      <Button type="button" variant="secondary" onClick={onMore} className="mt-2">
        继续提交新的需求
      </Button>
    </Card>
  </main>
)

export default function PublicInquiryPage() {
  const [address] = useSearchParams()
  const navigate = useNavigate()
  useWindowTitle('合作需求', SiteBranding.main.name)
  const [failure, setFailure] = useState('')
  // 'first' and 'again' draw the same form and differ only in whether the heading takes the focus.
  const [step, setStep] = useState<'first' | 'received' | 'again'>('first')
  const { mutateAsync } = useWrite(publicInquiriesApi.send, {
    action: '提交合作需求',
    // The text goes into state, where it stays beside the form until the next try clears it.
    tellFailure: (error) => {
      setFailure(ownWords(error, '提交失败，请稍后重试'))
      return true
    },
  })
  const form = useSavedForm({
    schema: NewInquiry,
    start,
    // Sends the raw field values and not the parsed ones in the first argument, so a name typed
    // with a leading space goes out with it. campaignIn is spread last, so its values replace the
    // undefined ones from `start`.
    save: (_, { getValues }) => {
      setFailure('')
      return mutateAsync({ body: { ...getValues(), ...campaignIn(address) } })
    },
    // Emptying comes first, so that neither the old text nor the old consent is there when the
    // form is shown again.
    onSaved: ({ reset }) => {
      reset(start)
      setStep('received')
    },
  })
  // With one of these keys held the browser opens the link elsewhere and this page stays, so
  // nothing typed is at risk. A plain press is stopped, which keeps Link from navigating too, and
  // form.leave decides when to go on.
  const goHome = (event: MouseEvent) => {
    if (event.metaKey || event.ctrlKey || event.shiftKey) return
    event.preventDefault()
    form.leave(() => void navigate('/landing'))
  }

  // Stands below all hooks, since React needs the same hooks called on every render.
  if (step === 'received') return <Received onMore={() => setStep('again')} />
  return (
    <div lang="zh-CN" className="min-h-dvh bg-sidebar">
      <header className={cn(siteWidth, 'flex h-14 items-center')}>
        <Link to="/landing" onClick={goHome} className="focus-ring rounded-skeleton">
          <BrandMark variant="compact" showName nameClassName="text-base" />
        </Link>
      </header>
      <main className={cn(siteWidth, 'grid gap-x-14 gap-y-8 py-6 lg:grid-cols-[24rem_minmax(0,1fr)] lg:py-10')}>
        <Introduction takesFocus={step === 'again'} />
        <RequestForm form={form} failure={failure} />
      </main>
    </div>
  )
}
