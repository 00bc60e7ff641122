import { CheckIcon } from '@phosphor-icons/react/Check'
import { useEffect, useId } from 'react'
import { appLogger } from '#client/core/logger.ts'
import {
  type ScriptVariant,
  setAccentColor,
  setFontSize,
  useAccentColor,
  useFontSize,
  useScriptConversion,
  useThemePreference,
} from '#client/core/preferences/index.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { Label } from '#client/ui/label.tsx'
import { RadioGroup, RadioGroupItem } from '#client/ui/radio-group.tsx'
import { Tooltip, TooltipContent, TooltipTrigger } from '#client/ui/tooltip.tsx'
import {
  ACCENT_COLORS,
  DEFAULT_ACCENT_SWATCH,
  FONT_SIZE_OPTIONS,
  type FontSize,
  type ThemeMode,
} from '#domain/preferences.ts'
import { SettingsCard, SettingsStack } from './settings-card.tsx'

const accents = [{ id: 'default', label: '蓝色（默认）', swatch: DEFAULT_ACCENT_SWATCH }, ...ACCENT_COLORS] as const

interface Choice<Value extends string> {
  value: Value
  label: string
  note?: string
}

interface ChoicesProps<Value extends string> {
  label: string
  choices: readonly Choice<Value>[]
  value: Value
  onChoose: (value: Value) => void
}

function Choices<Value extends string>({ label, choices, value, onChoose }: ChoicesProps<Value>) {
  const id = useId()
  return (
    <RadioGroup
      aria-label={label}
      value={value}
      onValueChange={(chosen) => onChoose(chosen as Value)}
      className="flex flex-wrap gap-x-6 gap-y-3"
    >
      {choices.map((choice) => (
        <div key={choice.value} className="flex items-center gap-2">
          <RadioGroupItem id={`${id}${choice.value}`} value={choice.value} />
          <Label htmlFor={`${id}${choice.value}`} className="font-normal">
            {choice.label}
            {choice.note && <span className="ml-1.5 text-muted-foreground text-sm">{choice.note}</span>}
          </Label>
        </div>
      ))}
    </RadioGroup>
  )
}

const themes: Choice<ThemeMode>[] = [
  { value: 'light', label: '浅色' },
  { value: 'dark', label: '深色' },
  { value: 'system', label: '跟随系统', note: '自动匹配设备外观' },
]

const fontSizes: Choice<FontSize>[] = FONT_SIZE_OPTIONS.map(({ id, label, rootPx }) => ({
  value: id,
  label: `${label} ${rootPx}px`,
}))

export function LanguageSettings() {
  const { themeMode, setThemePreference } = useThemePreference()
  const fontSize = useFontSize()
  return (
    <SettingsStack>
      <SettingsCard title="主题模式" description="选择应用的外观显示方式">
        <Choices label="主题模式" choices={themes} value={themeMode} onChoose={setThemePreference} />
      </SettingsCard>
      <AccentCard />
      <SettingsCard title="字号" description="调整界面整体文字大小">
        <Choices label="字号" choices={fontSizes} value={fontSize} onChoose={setFontSize} />
      </SettingsCard>
      <ScriptCard />
    </SettingsStack>
  )
}

function AccentCard() {
  const chosen = useAccentColor()
  return (
    <SettingsCard title="主题色" description="选择界面的强调色，立即生效并同步到其他设备">
      <fieldset aria-label="主题色" className="flex flex-wrap gap-3">
        {accents.map(({ id, label, swatch }) => (
          <Tooltip key={id}>
            <TooltipTrigger asChild>
              <button
                type="button"
                aria-label={label}
                aria-pressed={id === chosen}
                style={{ backgroundColor: swatch }}
                onClick={() => setAccentColor(id)}
                className="focus-ring flex size-9 items-center justify-center rounded-pill ring-offset-2 ring-offset-card aria-pressed:ring-2 aria-pressed:ring-foreground/60 max-md:size-11 forced-color-adjust-none"
              >
                {id === chosen && <CheckIcon aria-hidden weight="bold" color="white" className="size-4" />}
              </button>
            </TooltipTrigger>
            <TooltipContent>{label}</TooltipContent>
          </Tooltip>
        ))}
      </fieldset>
      <p className="text-muted-foreground text-sm">当前：{accents.find(({ id }) => id === chosen)?.label}</p>
    </SettingsCard>
  )
}

const scripts: Choice<ScriptVariant>[] = [
  { value: 'simplified', label: '简体中文' },
  { value: 'traditional', label: '繁體中文' },
]

function ScriptCard() {
  const { variant, setVariant, isReady, prepare, initError } = useScriptConversion()
  useEffect(prepare, [prepare])
  const choose = (next: ScriptVariant) => {
    appLogger.info('[LanguageSettings]', { variant: next, isReady })
    setVariant(next)
  }
  return (
    <SettingsCard title="简繁切换" description="选择界面文字的显示方式，不影响数据内容">
      {initError && (
        <Alert variant="destructive">
          <AlertDescription>转换引擎加载失败: {initError}</AlertDescription>
        </Alert>
      )}
      {!initError && !isReady && <p className="text-muted-foreground text-sm">正在加载转换引擎...</p>}
      <Choices label="简繁切换" choices={scripts} value={variant} onChoose={choose} />
    </SettingsCard>
  )
}
