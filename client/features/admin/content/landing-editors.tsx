/*
 * Supplies the forms for the sections of the front page, each a LandingCard with its own schema,
 * starting values and fields. LandingCard owns the form and the save button; an editor tells it
 * how a stored section becomes form values and, where needed, when these are complete enough to
 * save. The section, the save function and the saving state come in as props and are passed
 * straight through. The trust bar and the testimonials need more than plain fields: one turns text
 * into a list, the other lets entries be added and removed.
 */
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { StarIcon } from '@phosphor-icons/react/Star'
import { XIcon } from '@phosphor-icons/react/X'
import { type Control, useFieldArray } from 'react-hook-form'
import { z } from 'zod'
import { Button } from '#client/ui/button.tsx'
import { BoundField, LongTextField, SwitchField, TextField } from '#client/ui/form-fields.tsx'
import {
  type LandingHero,
  LandingSections,
  type LandingStats,
  type LandingTestimonials,
  type LandingTrustBar,
  mostTestimonials,
} from '#domain/admin/content/landing.ts'
import { DefaultLandingHero, DefaultLandingStats } from '#domain/site/front-page.ts'
import { isFilled, LandingCard, type LandingCardProps } from './landing-card.tsx'

/**
 * With no stored hero, the parameter default puts DefaultLandingHero into the form. The button
 * stays off until the headline and the main button's text hold more than spaces; the other texts
 * do not count for that.
 */
export const HeroEditor = (props: LandingCardProps<LandingHero>) => (
  <LandingCard
    {...props}
    title="Hero 文案"
    description="首屏大标题、副标题和按钮文字"
    schema={LandingSections.hero}
    startOf={(hero = DefaultLandingHero) => hero}
    isReady={({ headline, cta_primary: primary }) => isFilled(headline, primary)}
    action="保存 Hero"
  >
    {({ control }) => (
      <>
        <TextField
          control={control}
          name="headline"
          label="大标题（支持 \n 换行）"
          placeholder={DefaultLandingHero.headline}
        />
        <LongTextField control={control} name="subheadline" label="副标题（支持 \n 换行）" rows={3} />
        <div className="grid gap-4 sm:grid-cols-2">
          <TextField control={control} name="cta_primary" label="主按钮文字" />
          <TextField control={control} name="cta_secondary" label="次按钮文字" />
        </div>
        <TextField control={control} name="trust_note" label="信任文字（按钮下方小字）" />
      </>
    )}
  </LandingCard>
)

/**
 * Where the trust bar begins when none is stored: switched off and without companies.
 */
const DefaultTrustBar: LandingTrustBar = { enabled: false, label: '已有企业开始使用Zelmora', companies: [] }

/**
 * The form holds the companies as one string, the stored section as a list. The text is cut at
 * either kind of comma, at 、 and at line breaks, then trimmed, and empty pieces are dropped:
 * '云杉科技, 明德商贸、、' gives two names. The pipe comes last so that the section's own rule for companies
 * judges the finished list and not the raw text.
 */
const TypedTrustBar = LandingSections.trustBar.extend({
  companies: z
    .string()
    .transform((text) =>
      text
        .split(/[,，、\n]/)
        .map((name) => name.trim())
        .filter(Boolean),
    )
    .pipe(LandingSections.trustBar.shape.companies),
})

/**
 * Joining with 、 is the way back from TypedTrustBar's split, so the separator used here must stay
 * among those it cuts at. The hint follows the switch as it is flipped, before anything is saved.
 */
export const TrustBarEditor = (props: LandingCardProps<LandingTrustBar>) => (
  <LandingCard
    {...props}
    title="Trust Bar"
    description="显示在 Hero 下方的客户信任条。关闭时该区域不显示。"
    schema={TypedTrustBar}
    startOf={(bar = DefaultTrustBar) => ({ ...bar, companies: bar.companies.join('、') })}
    action="保存 Trust Bar"
  >
    {({ control, watch }) => (
      <>
        <SwitchField
          control={control}
          name="enabled"
          label="显示 Trust Bar"
          hint={watch('enabled') ? '已显示——确保内容真实可信' : '已隐藏——上线初期建议保持隐藏'}
          className="border-b pb-4"
        />
        <TextField control={control} name="label" label="标语文字" />
        <LongTextField
          control={control}
          name="companies"
          label="客户名称（逗号/顿号/换行分隔）"
          rows={2}
          placeholder="云杉科技、明德商贸、海岸设计"
        />
      </>
    )}
  </LandingCard>
)

/**
 * Rows can be neither added nor removed here, which is what makes the index a fitting key. Every
 * item needs both texts: a value of '80%' beside a blank label keeps the button off. An empty list
 * would pass, as every() is true for no items.
 */
export const StatsEditor = (props: LandingCardProps<LandingStats>) => (
  <LandingCard
    {...props}
    title="数字指标"
    description="展示产品能力的核心指标（建议 4 个）"
    schema={LandingSections.stats}
    startOf={(stats = { items: DefaultLandingStats }) => stats}
    isReady={({ items }) => items.every(({ value, label }) => isFilled(value, label))}
    action="保存指标"
  >
    {({ control, watch }) =>
      watch('items').map((_, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: their number and order never change
        <div key={place} className="grid grid-cols-[1fr_2fr] gap-4">
          <TextField control={control} name={`items.${place}.value`} label={`数值 ${place + 1}`} placeholder="80%" />
          <TextField
            control={control}
            name={`items.${place}.label`}
            label={`描述 ${place + 1}`}
            placeholder="减少手工记账时间"
          />
        </div>
      ))
    }
  </LandingCard>
)

const stars = [1, 2, 3, 4, 5]

/**
 * Keeps no rating of its own: it draws value and reports a click through onChange. With a value of
 * 3, stars 1 to 3 are filled but only the third counts as pressed. The explicit type="button"
 * matters, since a plain button inside a form would submit it.
 */
const Stars = ({ id, value, onChange }: { id?: string; value: number; onChange: (rating: number) => void }) => (
  <fieldset id={id} aria-label="评分（1-5）" className="flex">
    {stars.map((star) => (
      <Button
        key={star}
        type="button"
        variant="ghost"
        size="icon-sm"
        aria-label={`${star} 星`}
        aria-pressed={star === value}
        onClick={() => onChange(star)}
      >
        <StarIcon
          aria-hidden
          weight={star <= value ? 'duotone' : 'regular'}
          className={star <= value ? 'text-warning [&_path]:opacity-100' : 'text-muted-foreground'}
        />
      </Button>
    ))}
  </fieldset>
)

/**
 * What the fields hold before the schema has run, as opposed to LandingTestimonials, which comes
 * out of it; Control below names both.
 */
type TypedTestimonials = z.input<typeof LandingSections.testimonials>

/**
 * A component of its own because of useFieldArray: LandingCard calls its children as a plain
 * function, so a hook used there would run as one of LandingCard's own.
 */
function Testimonials({ control }: { control: Control<TypedTestimonials, unknown, LandingTestimonials> }) {
  // The ids belong to the entries and not to their places, so they serve as keys: when the first
  // of three is removed, the other two keep their fields and merely move up. The place is for
  // field names and headings.
  const { fields, append, remove } = useFieldArray({ control, name: 'items' })
  // A new entry starts with five stars and empty texts, so the save button goes off until its name
  // and content are filled in. Adding stops once mostTestimonials is reached.
  return (
    <>
      {fields.length === 0 && (
        <p className="rounded-card border border-dashed p-4 text-center text-muted-foreground text-sm">
          暂无评价，点击下方按钮添加
        </p>
      )}
      {fields.map(({ id }, place) => (
        <section
          key={id}
          aria-label={`评价 ${place + 1}`}
          className="grid gap-4 rounded-card border p-4 sm:grid-cols-2"
        >
          <div className="col-span-full -my-1 flex items-center justify-between">
            <h3 className="font-medium text-sm">评价 {place + 1}</h3>
            <Button
              type="button"
              variant="ghost"
              size="icon-sm"
              aria-label={`移除评价 ${place + 1}`}
              onClick={() => remove(place)}
            >
              <XIcon aria-hidden />
            </Button>
          </div>
          <TextField control={control} name={`items.${place}.name`} label="姓名" isRequired placeholder="周女士" />
          <TextField control={control} name={`items.${place}.company`} label="公司" placeholder="云杉科技" />
          <LongTextField
            control={control}
            name={`items.${place}.content`}
            label="评价内容"
            isRequired
            rows={2}
            placeholder="使用Zelmora后，记账时间缩短了很多..."
            className="col-span-full"
          />
          <BoundField control={control} name={`items.${place}.rating`} label="评分（1-5）">
            {({ value, onChange }) => <Stars value={value} onChange={onChange} />}
          </BoundField>
        </section>
      ))}
      <Button
        type="button"
        variant="outline"
        size="sm"
        className="justify-self-start"
        disabled={fields.length >= mostTestimonials}
        onClick={() => append({ name: '', company: '', content: '', rating: 5 })}
      >
        <PlusIcon aria-hidden />
        添加评价
      </Button>
    </>
  )
}

/**
 * No testimonials at all is a valid state: the list starts empty when nothing is stored, and an
 * empty one passes isReady. The company may stay blank, since only name and content are checked.
 */
export const TestimonialsEditor = (props: LandingCardProps<LandingTestimonials>) => (
  <LandingCard
    {...props}
    title="用户评价"
    description="展示真实客户评价。留空则不显示该区域（上线初期建议留空）。"
    schema={LandingSections.testimonials}
    startOf={(testimonials = { items: [] }) => testimonials}
    isReady={({ items }) => items.every(({ name, content }) => isFilled(name, content))}
    action="保存评价"
  >
    {({ control }) => <Testimonials control={control} />}
  </LandingCard>
)
