import { ExternalLink } from '#client/shell/external-link.tsx'
import { docsPageUrl } from '#client/shell/site-links.ts'
import { entryLink } from './entry-layout.tsx'

const titles = { terms: '《用户服务协议》', privacy: '《隐私政策》' } as const

export const LegalDocumentLink = ({ document }: { document: keyof typeof titles }) => (
  <ExternalLink href={docsPageUrl(document)} className={entryLink}>
    {titles[document]}
  </ExternalLink>
)
