/*
 * Lays out the provider presets as a group of toggle buttons, with the description of the current
 * one underneath. The choice itself lives with the caller: `provider` comes in, a press sends a
 * key out through `onChoose`, and the pressed look moves only once the caller passes that key back
 * in. The dot for what is saved is compared separately, so the saved and the chosen provider can
 * differ and be seen side by side.
 */
import { useId } from 'react'
import { cn } from '#client/ui/cn.ts'
import { useOpenTabInSight } from '#client/ui/tabs.tsx'
import { type ProviderPreset, ProviderPresets, ProviderTagLabels, presetOf } from '#domain/ai/providers.ts'
import { keysOf } from '#domain/options.ts'

/**
 * Partial on purpose: a tag without an entry here keeps the muted colour given in the class list
 * before it.
 */
const tagLooks: Partial<Record<keyof typeof ProviderTagLabels, string>> = {
  recommended: 'text-primary',
  aggregator: 'text-primary',
  foreign: 'text-warning',
}

interface ProviderPickerProps {
  /**
   * A plain string, so it may name no preset: then no button is pressed and the description stays
   * empty, while its line keeps its height.
   */
  provider: string
  /** Marked while nobody has chosen another one. */
  saved: string | undefined
  /**
   * Gets the preset's key, also when the button pressed is the current one.
   */
  onChoose: (provider: string) => void
}

export function ProviderPicker({ provider, saved, onChoose }: ProviderPickerProps) {
  const id = useId()
  return (
    <div className="grid gap-1.5">
      <span id={id} className="font-medium text-sm">
        供应商
      </span>
      {/* biome-ignore lint/a11y/useSemanticElements: these buttons are no fields */}
      <div
        ref={useOpenTabInSight()}
        role="group"
        aria-labelledby={id}
        className="relative grid gap-1.5 max-md:auto-cols-[10.5rem] max-md:grid-flow-col max-md:grid-rows-3 max-md:overflow-x-auto md:grid-cols-[repeat(auto-fill,minmax(10.5rem,1fr))]"
      >
        {keysOf(ProviderPresets).map((key) => {
          const { name, tag }: ProviderPreset = ProviderPresets[key]
          return (
            <button
              key={key}
              type="button"
              aria-pressed={key === provider}
              data-state={key === provider ? 'active' : 'inactive'}
              onClick={() => onChoose(key)}
              className={cn(
                'focus-ring flex h-control min-w-0 items-center gap-1.5 rounded-button border bg-card px-2.5 text-sm',
                'transition-colors duration-micro hover:bg-accent aria-pressed:border-primary/40 aria-pressed:bg-primary/8',
              )}
            >
              <span className="truncate">{name}</span>
              {key === saved && (
                <span role="img" aria-label="当前已保存" className="size-1.5 shrink-0 rounded-pill bg-success" />
              )}
              {tag && (
                <span className={cn('ml-auto shrink-0 text-muted-foreground text-xs', tagLooks[tag])}>
                  {ProviderTagLabels[tag]}
                </span>
              )}
            </button>
          )
        })}
      </div>
      <p className="min-h-4 text-muted-foreground text-xs">{presetOf(provider)?.description}</p>
    </div>
  )
}
