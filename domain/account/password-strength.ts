/** From 0 to 4, as advice only. */
export function passwordStrength(password: string): number {
  const merits = [password.length >= 8, password.length >= 12, /[A-Z\d]/.test(password), /[^A-Za-z\d]/.test(password)]
  return merits.filter(Boolean).length
}

/** What the lists of stolen passwords are full of, whatever else is added to it. */
const usualWords =
  /passw[o0]rd|p[a@]ssw[o0]rd|admin(istrator)?|welcome|iloveyou|woaini|letmein|monkey|dragon|football|baseball|sunshine|princess|superman|master|login|zelmora/g

const rows = [
  '01234567890',
  'abcdefghijklmnopqrstuvwxyz',
  'qwertyuiop',
  'asdfghjkl',
  'zxcvbnm',
  '1qaz2wsx3edc4rfv',
  'qazwsxedcrfv',
  '1q2w3e4r5t6y',
  'a1b2c3d4e5f6',
]
const lines = rows.flatMap((row) => [row, [...row].reverse().join('')])

/** Drops neighbours on the keyboard, in the alphabet and among the digits, three or more at a time. */
function withoutLines(text: string): string {
  let left = ''
  for (let start = 0; start < text.length; ) {
    let end = start + 3
    while (end <= text.length && lines.some((line) => line.includes(text.slice(start, end)))) end += 1
    const length = end - 1 - start
    if (length < 3) left += text[start]
    start += length < 3 ? 1 : length
  }
  return left
}

const year = /(19|20)\d\d/g
const repetition = /(.{1,4})\1+/g

/** Nearly nothing but a usual word, a line of the keyboard, a year or a repetition: those are tried first. */
export function isEasilyGuessed(password: string): boolean {
  const text = password.normalize('NFKC').toLowerCase().replace(usualWords, '')
  return withoutLines(text).replace(year, '').replace(repetition, '').length < 4
}
