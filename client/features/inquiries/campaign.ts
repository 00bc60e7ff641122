import { longestCampaign } from '#domain/inquiries/new-inquiry.ts'
import { beginningOf } from '#domain/text.ts'

type Campaign = Partial<Record<keyof typeof longestCampaign, string>>

/** Where the visitor comes from, as posters and links tell it in the address. What is empty is left out. */
export function campaignIn(address: URLSearchParams): Campaign {
  const asked = (name: string) => address.get(name)?.trim() ?? ''
  const told = {
    source: asked('source'),
    campaign_slug: asked('campaign') || asked('campaign_slug'),
    invite_code: asked('invite_code'),
  }
  return Object.fromEntries(
    Object.entries(told).flatMap(([name, text]) =>
      text ? [[name, beginningOf(text, longestCampaign[name as keyof Campaign])]] : [],
    ),
  )
}
