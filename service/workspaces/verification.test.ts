/*
 * Takes a company's verification from refused files through rival submissions, a withdrawal and a
 * second submission to an approval, which is written straight into the table. The steps build on
 * each other, since only one request may be pending.
 */
import { expect, it } from 'vitest'
import { type Caller, openHouse } from '../testing/house.ts'

const house = await openHouse()

async function upload(caller: Caller, content: string, name: string): Promise<string> {
  const form = new FormData()
  form.set('file', new File([content], name))
  return (await house.request('POST /api/storage/upload', caller, form)).body.url
}

it('asks for one check at a time, of a file that the company itself has stored', async () => {
  const owner = await house.owner()
  const url = await upload(owner, '%PDF-1.7 licence', '营业执照.pdf')
  const submit = (caller: Caller, license_file_url: string) =>
    house.request('POST /api/workspace-verifications', caller, {
      license_file_url,
      license_sha256: 'made up',
      note: ' ',
    })
  // The file exists, but for another company it counts as not found.
  expect((await submit(await house.owner(), url)).body.code).toBe('ATTACHMENT_NOT_FOUND')
  // Named as a PDF but plain text inside: the name doesn't decide the type.
  expect((await submit(owner, await upload(owner, 'plain text', 'a.pdf'))).body.code).toBe('LICENCE_TYPE')

  const answers = await Promise.all([submit(owner, url), submit(owner, url), submit(owner, url)])
  // Sorted, because any of the three may win.
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 409, 409])
  const admin = await house.memberOf(owner.workspaceId, 'admin')
  const { body: status } = await house.request('GET /api/workspace-verifications', admin)
  // The size is the 16 bytes of "%PDF-1.7 licence", and the blank note comes back as null.
  expect(status).toMatchObject({
    verified: false,
    request: { status: 'pending', license_original_file_name: '营业执照.pdf', license_size_bytes: 16, note: null },
  })
  // The hash is the stored file's, not the "made up" one that was sent.
  expect(status.request.license_sha256).toMatch(/^[\da-f]{64}$/)

  const withdraw = (caller: Caller) =>
    house.request(`POST /api/workspace-verifications/${status.request.id}/withdraw`, caller)
  // The admin can see the request, but only its sender can withdraw it.
  expect((await withdraw(admin)).status).toBe(409)
  expect((await withdraw(owner)).body.request.status).toBe('withdrawn')
  expect((await submit(admin, url)).status).toBe(200)

  await house.superuser.query(`update workspace_verifications set status = 'approved' where status = 'pending'`)
  expect((await house.request('GET /api/workspace-verifications', owner)).body.verified).toBe(true)
})
