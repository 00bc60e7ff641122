/*
 * Turns the outcome of a bank card lookup into at most one sentence, and renders nothing when
 * there is none to say.
 */
import type { BankCardPreview } from '#domain/workspaces/api.ts'
import type { PreviewStatus } from './use-previews.ts'

interface BankCardLineProps {
  account: string | null | undefined
  preview: BankCardPreview | null
  status: PreviewStatus
  /** Said while there is nothing to tell about the number. */
  otherwise?: string
}

function sentenceFor({ account, preview, status, otherwise }: BankCardLineProps): string | undefined {
  // A detected bank comes before the error status, so a result that is at hand is still shown.
  if (preview?.detected) {
    const type = preview.card_type_label ? ` · ${preview.card_type_label}` : ''
    const doubt = preview.confident ? '' : '（该号段可能被多家银行复用或号码有误，请核对）'
    return `卡号识别：${preview.bank_name}${type}${doubt}`
  }
  if (status === 'error') return '发卡行识别暂时不可用，请核对后手工填写开户银行。'
  // Without a preview nothing has been looked up yet, so "not recognised" would be premature. A
  // number of five characters also falls through to `otherwise`.
  if (preview && (account ?? '').trim().length >= 6) {
    return '未识别到发卡行（对公账号不在识别范围内属正常），请手工填写开户银行。'
  }
  return otherwise
}

/** The one line under an account number. */
export function BankCardLine(props: BankCardLineProps) {
  const sentence = sentenceFor(props)
  // Without a sentence the paragraph is left out, so no empty line takes up space.
  return sentence ? (
    <p aria-live="polite" className="text-muted-foreground text-xs">
      {sentence}
    </p>
  ) : null
}
