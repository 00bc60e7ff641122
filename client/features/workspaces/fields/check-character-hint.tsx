import { hasRightCheckCharacter, normalizeUscc, usccPattern } from '#domain/registration/index.ts'

/** Old codes with a wrong last character exist, so this is told and not refused. */
export function CheckCharacterHint({ code }: { code: string | null }) {
  const normalized = normalizeUscc(code)
  if (!usccPattern.test(normalized) || hasRightCheckCharacter(normalized)) return null
  return <p className="text-warning text-xs">校验码与前 17 位不符，请对照营业执照核对；确认无误仍可保存。</p>
}
