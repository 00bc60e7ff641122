/*
 * Shows a company's jurisdiction with the fields that depend on it. The presence of onMoved
 * decides the mode: with it the jurisdiction can be chosen and the caller hears of the change,
 * without it the field is fixed and the note says so. The watched jurisdiction picks the language
 * of the note and the hint about the year's end.
 */
import { useWatch } from 'react-hook-form'
import type { JurisdictionCode } from '#domain/jurisdictions/index.ts'
import { Fact } from './fact.tsx'

interface JurisdictionFieldsProps {
  /** Absent for a company that exists: its jurisdiction is settled. */
  onMoved?: (jurisdiction: JurisdictionCode) => void
  /**
   * False leaves just the jurisdiction and its currency. The currency is fixed in both modes, so a
   * new one has to be set from outside, for instance by onMoved.
   */
  hasDetails?: boolean
}

/**
 * Each pair holds the Chinese text first and the English second. The English one is shown for the
 * US alone, which is why it may speak of a USD ledger.
 */
const notes = {
  settled: [
    '注册司法辖区与功能本位币已锁定；法定识别号、财政年度和报告框架仍可维护。',
    'Registration jurisdiction and functional currency are locked; identifiers, fiscal year, and framework remain editable.',
  ],
  open: [
    '创建后注册司法辖区和功能本位币不可修改；这会决定账簿币种及香港／澳门专属功能。',
    'Registration jurisdiction and functional currency cannot be changed after creation. They determine the USD ledger and US tax workpaper context.',
  ],
}

/** Elsewhere the year of the taxes may end in another month. */
const booksClose = {
  chinese: '账簿仍按公历年度在 12 月结账。',
  english: 'The books still close in December.',
}

/** Where a company is registered, and what follows from it for its books. */
export function JurisdictionFields({ onMoved, hasDetails = true }: JurisdictionFieldsProps) {
  // Watched rather than read once, so the note and the hint follow a new choice at once; for CN
  // there is no hint.
  const jurisdiction = useWatch({ name: 'jurisdiction_profile.jurisdiction' })
  const isUs = jurisdiction === 'US'
  const [chinese, english] = onMoved ? notes.open : notes.settled
  return (
    <div className="grid gap-4">
      <div className="grid gap-4 sm:grid-cols-2">
        <Fact
          name="jurisdiction_profile.jurisdiction"
          isFixed={!onMoved}
          onChanged={(code) => onMoved?.(code as JurisdictionCode)}
        />
        <Fact name="jurisdiction_profile.functional_currency" isFixed />
        {hasDetails && (
          <>
            <Fact name="jurisdiction_profile.legal_identifier" />
            <Fact name="jurisdiction_profile.tax_identifier" />
            <Fact
              name="jurisdiction_profile.fiscal_year_end_month"
              hint={jurisdiction !== 'CN' && (isUs ? booksClose.english : booksClose.chinese)}
            />
            <Fact name="jurisdiction_profile.accounting_framework" />
          </>
        )}
      </div>
      <p className="text-muted-foreground text-sm">{isUs ? english : chinese}</p>
    </div>
  )
}
