import { cn } from './cn.ts'
import { Tabs, TabsList, TabsTrigger } from './tabs.tsx'

interface FilterTabsProps<Value extends string> {
  label: string
  value: Value
  options: readonly { value: Value; label: string; count?: number | undefined }[]
  onChange: (value: Value) => void
  /** On a phone they share the whole width. */
  isStrip?: boolean
}

/** Narrows the list below by one of a few short words: all of them in sight, none needs a list to be opened. */
export const FilterTabs = <Value extends string>({
  label,
  value,
  options,
  onChange,
  isStrip = false,
}: FilterTabsProps<Value>) => (
  <Tabs value={value} onValueChange={(chosen) => onChange(chosen as Value)} className="min-w-0">
    <TabsList aria-label={label} className={isStrip ? 'flex' : 'flex-nowrap'}>
      {options.map((option) => (
        <TabsTrigger
          key={option.value}
          value={option.value}
          // All narrow the same list, so none has a panel of its own.
          aria-controls={undefined}
          className={cn(isStrip && 'flex-auto px-1.5 font-normal data-[state=active]:font-semibold')}
        >
          {option.label}
          {option.count !== undefined && <span className="font-normal tabular-nums"> {option.count}</span>}
        </TabsTrigger>
      ))}
    </TabsList>
  </Tabs>
)
