/*
 * Fills a database with a sample company from the command line. Arguments are parsed and checked
 * before the database is opened, so a wrong one ends with the usage text and changes nothing. Then
 * the person is found or made, the workspace is filled under that person's id, and the time taken
 * and the sign-in details are printed.
 */
import { randomBytes } from 'node:crypto'
import { parseArgs } from 'node:util'
import { EmailAddress, NewPassword } from '#domain/account/rules.ts'
import { readSettings } from '#service/core/settings.ts'
import { openProductDatabase } from './product-database.ts'
import { fewestVouchers } from './sample/company.ts'
import { ensurePerson, fillWorkspace } from './sample/fill.ts'

const usage = `npm run seed -- [vouchers] [--email address] [--password secret] [--name company]

Founds a company with a year of vouchers (10000, at least ${fewestVouchers}) in the database of DATA_DIR or DATABASE_URL.
An address that has an account gets a further company; without one, a new account is made and printed.`

/**
 * Defaults are drawn anew at each start, so a run without an address gets one with six random hex
 * digits. Unknown options throw here, before the usage text can be shown.
 */
const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    email: { type: 'string', default: `sample-${randomBytes(3).toString('hex')}@example.com` },
    password: { type: 'string', default: randomBytes(9).toString('base64url') },
    name: { type: 'string', default: '杭州禾木家居贸易有限公司' },
    help: { type: 'boolean', default: false },
  },
})
/**
 * Text that is no number becomes NaN, which the check for an integer below turns down.
 */
const vouchers = Number(positionals[0] ?? 10_000)
const email = EmailAddress.safeParse(values.email)
const password = NewPassword.safeParse(values.password)
if (values.help || !Number.isInteger(vouchers) || vouchers < fewestVouchers || !email.success || !password.success) {
  // Messages of fields that passed are undefined and drop out, so plain `--help` prints the usage
  // alone.
  console.log([usage, email.error?.issues[0]?.message, password.error?.issues[0]?.message].filter(Boolean).join('\n\n'))
  process.exit(values.help ? 0 : 1)
}

const started = performance.now()
/**
 * Stands outside the `try`: if opening fails, there is nothing to close.
 */
const database = await openProductDatabase(readSettings(process.env))
try {
  const person = await ensurePerson(database, { email: email.data, password: password.data })
  await fillWorkspace(database, person.id, { name: values.name, vouchers }, new Date())
  const seconds = ((performance.now() - started) / 1000).toFixed(1)
  console.log(`${values.name}: ${vouchers} vouchers in ${seconds} s`)
  console.log(`Sign in as ${email.data} with ${person.isNew ? password.data : 'the password that the account has'}`)
} finally {
  // Runs after a failure too, and the error still ends the script.
  await database.close()
}
