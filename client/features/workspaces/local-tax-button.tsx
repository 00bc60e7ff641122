import { useNavigate } from 'react-router'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { jurisdictionOf } from '#domain/jurisdictions/index.ts'

/** Leads a company from elsewhere to what its own place asks; the calendar tells nothing of American taxes. */
export function LocalTaxButton() {
  const navigate = useNavigate()
  const company = useWorkspace().currentWorkspace
  const page = company && jurisdictionOf(company) === 'US' ? '/us-tax/intake' : '/tax'
  return (
    <Button type="button" variant="outline" onClick={() => void navigate(page)}>
      查看属地税务说明
    </Button>
  )
}
