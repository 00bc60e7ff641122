/** From 0 to 4, as advice only: length is all that is asked for. */
export function passwordStrength(password: string): number {
  const merits = [password.length >= 8, password.length >= 12, /[A-Z\d]/.test(password), /[^A-Za-z\d]/.test(password)]
  return merits.filter(Boolean).length
}
