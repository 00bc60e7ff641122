import { InfoIcon } from '@phosphor-icons/react/Info'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'

/** How errors of closed periods are corrected depends on the accounting standard. */
export const isEnterprise = (standard: string | null): boolean => standard === 'enterprise'

export const ReopenGuidance = ({ standard }: { standard: string | null }) => (
  <Alert>
    <InfoIcon aria-hidden className="text-info" />
    {isEnterprise(standard) ? (
      <>
        <AlertTitle>企业准则 — 追溯重述法</AlertTitle>
        <AlertDescription>
          重大前期差错须采用<strong>追溯重述法</strong>
          ：在重新开启的历史期间中，使用「以前年度损益调整」科目记录差错更正分录，调整留存收益，并对比较财务报表进行重述。更正完成后请重新结账该期间。
        </AlertDescription>
      </>
    ) : (
      <>
        <AlertTitle>小企业准则 — 未来适用法</AlertTitle>
        <AlertDescription>
          小企业准则采用<strong>未来适用法</strong>
          ：差错更正在当期直接记账，差异计入当期损益，无需重述历史报表。如需修改历史凭证，可重新开启对应期间后进行更正，再重新结账。
        </AlertDescription>
      </>
    )}
  </Alert>
)
