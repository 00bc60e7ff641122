import { EmailAddress } from '#domain/account/rules.ts'
import { makeSuperAdmin } from '#service/admin/index.ts'
import { readSettings } from '#service/core/settings.ts'
import { openProductDatabase } from './product-database.ts'

const email = EmailAddress.safeParse(process.argv[2])
if (!email.success) {
  console.log(`npm run operator -- somebody@example.com

Makes an account a super-administrator of the platform's console, whether the product is running or not.`)
  process.exit(1)
}

const database = await openProductDatabase(readSettings(process.env))
try {
  const isDone = await database.transact({}, (db) => makeSuperAdmin(db, email.data))
  if (isDone) console.log(`${email.data} is a super-administrator now and finds the console at /admin`)
  else {
    console.log(`${email.data} has no account here: register first, then run this again`)
    process.exitCode = 1
  }
} finally {
  await database.close()
}
