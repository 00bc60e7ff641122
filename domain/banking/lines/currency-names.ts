import { inSimplified } from '../../table-files/simplified.ts'

const names: Record<string, RegExp> = {
  CNY: /^(CNY|RMB|人民币元?)$/,
  HKD: /^(HKD|港币|港元)$/,
  MOP: /^(MOP|澳门币|澳门元)$/,
  USD: /^(USD|美元|美金)$/,
  EUR: /^(EUR|欧元)$/,
  GBP: /^(GBP|英镑)$/,
  JPY: /^(JPY|日元|日圆)$/,
  SGD: /^(SGD|新加坡元|新币)$/,
  AUD: /^(AUD|澳元|澳大利亚元)$/,
  CAD: /^(CAD|加元|加拿大元)$/,
}

/** The currency that a bank's file names, if it is one in which accounts are kept. */
export function currencyIn(text: string): string | undefined {
  const plain = inSimplified(text.normalize('NFKC')).replace(/\s/g, '').toUpperCase()
  return Object.keys(names).find((code) => names[code]?.test(plain))
}
