/*
 * Draws the submit and reset buttons of a calculator form. The first is a real submit button, so
 * the surrounding form's handler starts the calculation, while resetting goes through `onReset`.
 */
import { CalculatorIcon } from '@phosphor-icons/react/Calculator'
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'

interface CalculateButtonsProps {
  isPending: boolean
  /**
   * Blocks submitting alone; resetting stays possible with an incomplete form and is locked just
   * while a calculation is pending.
   */
  isReady: boolean
  onReset: () => void
}

export const CalculateButtons = ({ isPending, isReady, onReset }: CalculateButtonsProps) => (
  <div className="col-span-full flex gap-2">
    <Button type="submit" className="flex-1" disabled={isPending || !isReady}>
      {isPending ? <LoadingIndicator label="正在计算" /> : <CalculatorIcon aria-hidden />}
      {isPending ? '计算中...' : '计算应纳税额'}
    </Button>
    <Button type="button" variant="outline" disabled={isPending} onClick={onReset}>
      重置
    </Button>
  </div>
)
