/*
 * Describes the three calls by which a tool gets its tokens. A signed-in user reads what is asked
 * for, then sends the same fields back with a decision and receives the address to go on to. The
 * exchange needs no sign-in: the tool hands in the code with its `code_verifier`, the PKCE
 * counterpart of the earlier `code_challenge`.
 */
import { z } from 'zod'
import { endpoint, reply } from '../endpoint.ts'

export interface AuthorizationRequest {
  client: { name: string }
  authorization_channel: 'user_cli' | 'local_connection'
  workspace_id: string | null
  workspace_name: string | null
  workspaces: { id: string; name: string; legal_name: string | null; industry: string | null }[]
  granted_scopes: string[]
  denied_scopes: string[]
}

/** Checked by hand where the answer must be worded as OAuth wants it. */
const AskedFor = z.object({
  response_type: z.string().optional(),
  client_id: z.string().optional(),
  redirect_uri: z.string().max(500).optional(),
  scope: z.string().max(5000).optional(),
  state: z.string().max(1000).optional(),
  code_challenge: z.string().max(200).optional(),
  code_challenge_method: z.string().optional(),
  workspace_id: z.string().optional(),
})
/**
 * Each field may be undefined, as a missing one passes the schema; one that is too long or not a
 * string doesn't.
 */
export type ToolRequest = z.output<typeof AskedFor>

/** How a tool on the user's own machine gets into one workspace: authorisation code with PKCE. */
export const toolAccessApi = {
  read: endpoint('GET /oauth/authorize', 'signed-in', { query: AskedFor, reply: reply<AuthorizationRequest>() }),
  decide: endpoint('POST /oauth/authorize/consent', 'signed-in', {
    act: ['authorize_tool', 'user'],
    body: AskedFor.extend({ decision: z.enum(['approve', 'deny']) }),
    reply: reply<{ redirect_uri: string }>(),
  }),
  exchange: endpoint('POST /oauth/token', 'anyone', {
    act: ['authorize_tool', 'user'],
    body: z.object({
      grant_type: z.string().optional(),
      code: z.string().max(500).optional(),
      redirect_uri: z.string().max(500).optional(),
      client_id: z.string().optional(),
      code_verifier: z.string().max(200).optional(),
    }),
    reply: reply<{
      /**
       * The names are those of OAuth's token reply, where `expires_in` counts seconds and `scope`
       * is one string with spaces between the scopes, unlike the arrays above.
       */
      access_token: string
      refresh_token: string
      token_type: 'Bearer'
      expires_in: number
      scope: string
      workspace_id: string
    }>(),
  }),
}
