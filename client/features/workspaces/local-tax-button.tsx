import { useNavigate } from 'react-router'
import { isUsSite, RegionalSites } from '#client/core/sites.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { openExternalUrl } from '#client/shell/site-links.ts'
import { Button } from '#client/ui/button.tsx'
import { jurisdictionOf } from '#domain/jurisdictions/index.ts'

/** Leads a company from elsewhere to what its own place asks; the calendar tells nothing of American taxes. */
export function LocalTaxButton() {
  const navigate = useNavigate()
  const company = useWorkspace().currentWorkspace
  const open = () => {
    if (!company || jurisdictionOf(company) !== 'US') return void navigate('/tax')
    // Where sites are apart, only their own one has the page.
    const { origin } = RegionalSites.us
    if (!origin || isUsSite()) void navigate('/us-tax/intake')
    else openExternalUrl(`${origin}/us-tax/intake`)
  }
  return (
    <Button type="button" variant="outline" onClick={open}>
      查看属地税务说明
    </Button>
  )
}
