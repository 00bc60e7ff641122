/*
 * Takes one e-mail address from the command line and gives its account the rights of a
 * super-administrator, in one transaction on the product's database. The address is checked before
 * the database is opened, so a mistyped call ends with the usage text and touches no data.
 */
import { EmailAddress } from '#domain/account/rules.ts'
import { makeSuperAdmin } from '#service/admin/index.ts'
import { readSettings } from '#service/core/settings.ts'
import { openProductDatabase } from './product-database.ts'

const email = EmailAddress.safeParse(process.argv[2])
if (!email.success) {
  console.log(`npm run operator -- somebody@example.com

Makes an account a super-administrator of the platform's console, whether the product is running or not. If the account
asks for a second factor, that is lifted.`)
  process.exit(1)
}

const database = await openProductDatabase(readSettings(process.env))
try {
  const made = await database.transact({}, (db) => makeSuperAdmin(db, email.data))
  if (made) {
    console.log(`${email.data} is a super-administrator now and finds the console at /admin`)
    if (made.wasProtected) {
      console.log('Its second factor has been lifted: sign in with the password, then set up a new one (安全设置)')
    }
  } else {
    console.log(`${email.data} has no account here: register first, then run this again`)
    // Only sets the exit code: `process.exit` would end the process before `finally` closes the
    // database.
    process.exitCode = 1
  }
} finally {
  await database.close()
}
