import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { WarningBar } from '#client/ui/alert.tsx'
import { jurisdictionOf } from '#domain/jurisdictions/index.ts'

function useIsElsewhere(): boolean {
  const company = useWorkspace().currentWorkspace
  return company !== null && jurisdictionOf(company) !== 'CN'
}

const notes = {
  papers: {
    title: '依据中国内地法律，金额为人民币',
    text: '文书、费用和时效均按内地规定，用于其他地区前请咨询当地律师。',
  },
  reviews: { title: '按中国内地法律审查', text: '适用其他地区法律的合同，请咨询当地律师。' },
}

/** Tells companies elsewhere, before they begin, whose law they get. */
export const MainlandLawNote = ({ about }: { about: keyof typeof notes }) =>
  useIsElsewhere() && <WarningBar {...notes[about]} />

/** Names the money of an amount for those whose own is another. */
export function useYuanLabel(): (label: string) => string {
  const isElsewhere = useIsElsewhere()
  return (label) => (isElsewhere ? label.replace('（元）', '（人民币元）') : label)
}
