import { MagnifyingGlassIcon } from '@phosphor-icons/react/MagnifyingGlass'
import { SlidersHorizontalIcon } from '@phosphor-icons/react/SlidersHorizontal'
import { type ComponentProps, createContext, type ReactNode, use } from 'react'
import { Button } from './button.tsx'
import { cn } from './cn.ts'
import { DayInput } from './day-input.tsx'
import { NamedChoice, type NamedChoiceProps } from './named-control.tsx'
import { SearchInput } from './search-input.tsx'
import { Sheet, SheetClose, SheetContent, SheetFooter, SheetHeader, SheetTitle, SheetTrigger } from './sheet.tsx'
import { useIsMobile } from './use-is-mobile.ts'

/** In the phone's panel there is room for every filter's name. */
const InPanel = createContext(false)

/** Where room is scarce, filters keep only their accessible name: what they hold explains itself. */
const useNameLook = () => (use(InPanel) ? '' : '@max-filter-names:hidden')

interface FilterBarProps {
  search?: ReactNode
  /** The filters; on phones they stand in a panel behind one button. */
  children?: ReactNode
  /** What the page can do, at the right end. */
  actions?: ReactNode
  className?: string
}

/** Takes a second line as a whole, and on the narrowest pages stands in two columns. */
const filterLine = 'flex flex-wrap items-center gap-2 @max-lg:grid @max-lg:w-full @max-lg:grid-cols-2'

/** Everything that narrows a list, in one line above it. Where that is too short, the search has a line of its own. */
export function FilterBar({ search, children, actions, className }: FilterBarProps) {
  const isMobile = useIsMobile()
  return (
    <div className={cn('@container min-w-0', className)}>
      <div className="flex items-center gap-2 max-[22rem]:flex-wrap md:flex-wrap">
        {search}
        {isMobile && children ? (
          <FilterPanel isAlone={!search}>{children}</FilterPanel>
        ) : (
          children && (
            <div className={cn(filterLine, search && '@max-2xl:order-last @max-2xl:basis-full')}>{children}</div>
          )
        )}
        {actions && <div className="ml-auto flex shrink-0 items-center gap-2">{actions}</div>}
      </div>
    </div>
  )
}

const FilterPanel = ({ isAlone, children }: { isAlone: boolean; children: ReactNode }) => (
  <Sheet>
    <SheetTrigger asChild>
      <Button type="button" variant="outline" className={cn('px-3', isAlone && 'flex-auto')}>
        <SlidersHorizontalIcon aria-hidden />
        筛选
      </Button>
    </SheetTrigger>
    <SheetContent side="bottom" aria-describedby={undefined} className="pb-safe-action">
      <SheetHeader>
        <SheetTitle>筛选</SheetTitle>
      </SheetHeader>
      <InPanel value>
        <div className="grid gap-3">{children}</div>
      </InPanel>
      <SheetFooter>
        <SheetClose asChild>
          <Button type="button">完成</Button>
        </SheetClose>
      </SheetFooter>
    </SheetContent>
  </Sheet>
)

export const FilterSearch = ({ className, ...props }: ComponentProps<typeof SearchInput>) => (
  <span className={cn('relative min-w-0 flex-1 md:min-w-56', className)}>
    <MagnifyingGlassIcon
      aria-hidden
      className="pointer-events-none absolute top-1/2 left-2.5 size-icon -translate-y-1/2 text-muted-foreground"
    />
    <SearchInput aria-label="搜索" className="pl-8" {...props} />
  </span>
)

interface FilterDayProps {
  label: string
  value: string
  onChange: (day: string) => void
  className?: string
}

export function FilterDay({ label, className, ...props }: FilterDayProps) {
  const nameLook = useNameLook()
  const isInLine = !use(InPanel)
  return (
    <DayInput
      label={label}
      caption={label}
      captionClassName={nameLook}
      // Says what an empty day is for wherever the name isn't beside it.
      placeholder={isInLine ? label : undefined}
      className={cn(
        isInLine &&
          'w-33 shrink-0 @max-lg:w-full @min-filter-names:w-46 @min-filter-names:[&_input]:placeholder:opacity-0',
        className,
      )}
      {...props}
    />
  )
}

export function FilterChoice<Value extends string>({ className, ...props }: NamedChoiceProps<Value>) {
  const nameLook = useNameLook()
  return (
    <NamedChoice
      nameClassName={nameLook}
      className={cn(!use(InPanel) && 'w-auto shrink-0 @max-lg:w-full', className)}
      {...props}
    />
  )
}
