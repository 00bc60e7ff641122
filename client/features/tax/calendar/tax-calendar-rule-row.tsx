/*
 * Draws one tax rule of the settings as a row with its name, the filers it applies to and a
 * switch, plus the reminder options while it is on. The row keeps no state of its own: the
 * switches show the config that is passed in, and each change goes up through the callbacks until
 * a new config comes down.
 */
import { useId } from 'react'
import { Switch } from '#client/ui/switch.tsx'
import type { TaxCalendarConfig, TaxCalendarRule } from '#domain/tax/calendar/api.ts'

const filerLabels: Readonly<Record<string, string>> = {
  small_scale: '小规模纳税人',
  general: '一般纳税人',
  individual: '个体工商户',
}
/**
 * A type without a label reads as a general phrase. For ['small_scale', 'general'] the result is
 * both labels joined by '、'; an empty list joins to '' and so falls through to the label for all
 * taxpayers.
 */
const filersOf = ({ applies_to }: TaxCalendarRule): string =>
  applies_to.map((type) => filerLabels[type] ?? '适用纳税人').join('、') || '全部纳税人'

interface TaxCalendarRuleRowProps {
  rule: TaxCalendarRule
  /**
   * Undefined when the company has no config for this rule, which reads as switched off.
   */
  config: TaxCalendarConfig | undefined
  /**
   * The config is handed back along with the rule, so the caller can tell whether to update it or
   * create one.
   */
  onSwitch: (rule: TaxCalendarRule, isOn: boolean, config?: TaxCalendarConfig) => void
  onChannel: (config: TaxCalendarConfig, channel: 'email', isOn: boolean) => void
  /**
   * Also set when the user lacks the right to change configs, not only while a write is running.
   */
  isBusy: boolean
}

export function TaxCalendarRuleRow({ rule, config, onSwitch, onChannel, isBusy }: TaxCalendarRuleRowProps) {
  const id = useId()
  // Comparing with true gives a plain boolean even without a config, so the switch stays
  // controlled.
  const isOn = config?.enabled === true
  return (
    <li className="flex flex-wrap items-center gap-x-5 gap-y-1.5 border-b px-table-cell-x py-2 last:border-b-0">
      <div className="min-w-0 flex-1 basis-56">
        <p className="flex flex-wrap items-baseline gap-x-2 text-sm">
          <label htmlFor={id} className="font-medium">
            {rule.display_name}
          </label>
          <span className="text-muted-foreground text-xs">{rule.category === 'monthly' ? '月度' : '特殊事项'}</span>
          <span className="text-muted-foreground text-xs">{filersOf(rule)}</span>
        </p>
        <p className="text-muted-foreground text-xs">{rule.description}</p>
      </div>
      {config && isOn && (
        <div className="flex flex-wrap items-center gap-x-4 gap-y-1.5 text-xs @max-3xl:order-last @max-3xl:w-full">
          <span className="sr-only">提醒方式：</span>
          <span className="text-muted-foreground tabular-nums">提前 {config.remind_days.join('/')} 天提醒</span>
          <Channel label="站内通知" of={rule} checked disabled />
          <Channel
            label="邮件提醒"
            of={rule}
            checked={config.channels.includes('email')}
            disabled={isBusy}
            onCheckedChange={(next) => onChannel(config, 'email', next)}
          />
        </div>
      )}
      <span className="flex shrink-0 items-center gap-2">
        <span className="text-muted-foreground text-xs md:hidden">{isOn ? '已启用' : '未启用'}</span>
        <Switch id={id} checked={isOn} disabled={isBusy} onCheckedChange={(next) => onSwitch(rule, next, config)} />
      </span>
    </li>
  )
}

interface ChannelProps extends React.ComponentProps<typeof Switch> {
  label: string
  of: TaxCalendarRule
}

/**
 * The spoken name joins rule and channel, as in '税种甲邮件提醒', because the same channel label recurs
 * in many rows. The visible label is hidden from screen readers so that it is not read twice.
 */
const Channel = ({ label, of: rule, ...props }: ChannelProps) => (
  <span className="flex items-center gap-1.5">
    <Switch aria-label={`${rule.display_name}${label}`} {...props} />
    <span aria-hidden>{label}</span>
  </span>
)
