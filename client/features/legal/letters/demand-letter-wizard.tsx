interface DemandLetterWizardProps {
  /** What is known of the debt where the wizard is opened from it. */
  start?: {
    debtor_name: string
    principal: string
    debt_reason: string
    contract_number: string
    interest_start_date: string
  }
  dialogTitle?: string
  onClose: () => void
}

export const DemandLetterWizard = (_: DemandLetterWizardProps) => null
