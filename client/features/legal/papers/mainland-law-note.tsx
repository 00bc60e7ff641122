import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { WarningBar } from '#client/ui/alert.tsx'
import { jurisdictionOf } from '#domain/jurisdictions/index.ts'

function useIsElsewhere(): boolean {
  const company = useWorkspace().currentWorkspace
  return company !== null && jurisdictionOf(company) !== 'CN'
}

/** Tells companies elsewhere, before they fill in a paper, that it follows the mainland's law. */
export const MainlandLawNote = () =>
  useIsElsewhere() && (
    <WarningBar
      title="依据中国内地法律，金额为人民币"
      text="文书、费用和时效均按内地规定，用于其他地区前请咨询当地律师。"
    />
  )

/** Names the money of an amount for those whose own is another. */
export function useYuanLabel(): (label: string) => string {
  const isElsewhere = useIsElsewhere()
  return (label) => (isElsewhere ? label.replace('（元）', '（人民币元）') : label)
}
