/*
 * Puts search, filters, view tabs and the conversation list into a sheet that slides in from the
 * left. It keeps no state of its own: whether it is open, the filters and the ticked conversations
 * all come from useSessions, so changes made here hold for the other parts of the sidebar as well.
 * The list, tabs and batch bar are the same components the wide sidebar uses.
 */
import { Button } from '#client/ui/button.tsx'
import { NativeSelect } from '#client/ui/native-select.tsx'
import { SearchInput } from '#client/ui/search-input.tsx'
import { Sheet, SheetContent, SheetTitle } from '#client/ui/sheet.tsx'
import { SessionList } from './session-list.tsx'
import { BatchActionBar, NewConversationMenu, runStateOptions, SessionViews, sourceOptions } from './session-tools.tsx'
import { useSessions } from './session-view.ts'

/** The same list on phones, over the conversation. */
export function SessionSheet() {
  // selected does double duty: null means managing is off, and a set, even an empty one, means it
  // is on. The button's look and its pressed state both follow from that.
  const { mayChange, isSheetOpen, setSheetOpen, selected, toggleManaging, filters, filterBy } = useSessions()
  // Each filter control hands filterBy just its own field. A native select reports a plain string;
  // the casts hold because the values come from the option lists that fill it.
  return (
    <Sheet open={isSheetOpen} onOpenChange={setSheetOpen}>
      <SheetContent side="left" aria-describedby={undefined} className="w-11/12 gap-2 p-0 pt-3">
        <SheetTitle className="sr-only">会话</SheetTitle>
        <div className="flex min-h-11 gap-2 pr-14 pl-2">{mayChange && <NewConversationMenu />}</div>
        <div className="grid grid-cols-2 gap-2 px-2">
          <SearchInput
            aria-label="搜索会话"
            placeholder="搜索会话"
            className="col-span-full"
            value={filters.search}
            onChange={(search) => filterBy({ search })}
          />
          <NativeSelect
            aria-label="会话来源"
            value={filters.source}
            onChange={({ target }) => filterBy({ source: target.value as typeof filters.source })}
          >
            <Options options={sourceOptions} />
          </NativeSelect>
          <NativeSelect
            aria-label="运行状态"
            value={filters.runState}
            onChange={({ target }) => filterBy({ runState: target.value as typeof filters.runState })}
          >
            <Options options={runStateOptions} />
          </NativeSelect>
        </div>
        <SessionViews
          tools={
            mayChange && (
              <Button
                type="button"
                variant={selected ? 'secondary' : 'outline'}
                aria-pressed={selected !== null}
                onClick={toggleManaging}
              >
                管理
              </Button>
            )
          }
        >
          <BatchActionBar />
          <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-2 pb-4">
            <SessionList />
          </div>
        </SessionViews>
      </SheetContent>
    </Sheet>
  )
}

/**
 * Takes [value, label] pairs, the shape Object.entries gives, so an option list can be passed in
 * as it is.
 */
const Options = ({ options }: { options: readonly (readonly [string, string])[] }) =>
  options.map(([value, label]) => (
    <option key={value} value={value}>
      {label}
    </option>
  ))
