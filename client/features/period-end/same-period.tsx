import { type ReactNode, useEffect, useState } from 'react'
import { forgetOwnSteps, isOwnTurn } from '#client/features/period/index.ts'
import { WarningBar } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import type { ClosePreflight } from '#domain/period/closing.ts'
import { periodName } from '#domain/period/periods.ts'

interface SamePeriodProps {
  preflight: ClosePreflight
  children: ReactNode
}

/**
 * Keeps the page on the period that its user looks at. Once a colleague has closed that one, another would stand under the
 * same button, and be closed by whoever is about to press it.
 */
export function SamePeriod({ preflight: { period: next }, children }: SamePeriodProps) {
  const [shown, setShown] = useState(next)
  const isSame = shown?.id === next?.id
  const mayTurn = !isSame && (!shown || isOwnTurn(shown.id, next?.id))
  if (mayTurn) setShown(next)
  useEffect(() => {
    if (shown) forgetOwnSteps()
  }, [shown])
  if (isSame || mayTurn || !shown) return children
  const isReopened = next && next.start_date < shown.start_date
  return (
    <WarningBar
      title={isReopened ? `同事已重新开启${periodName(next)}` : `同事已关闭${periodName(shown)}`}
      text={isReopened ? `结账按先后进行，${periodName(shown)}在它之后。` : '本期已结账，不必再次关闭。'}
    >
      <Button type="button" variant="outline" size="sm" onClick={() => setShown(next)}>
        {next ? `继续处理${periodName(next)}` : '继续'}
      </Button>
    </WarningBar>
  )
}
