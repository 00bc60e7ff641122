import { LocalTaxButton } from '#client/features/workspaces/index.ts'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'

interface ElsewhereNoticeProps {
  place: string
  /** Which forms of the mainland stand here, and what they ask for. */
  forms: string
  fields: string
}

/** For companies from elsewhere, which have other rules and no such records. */
export const ElsewhereNotice = ({ place, forms, fields }: ElsewhereNoticeProps) => (
  <Card>
    <CardHeader>
      <CardTitle role="heading" aria-level={2}>
        当前工作区不适用中国内地{forms}
      </CardTitle>
      <CardDescription>
        当前工作区属于{place}。不会要求你填写或提交中国内地{fields}；请以属地税务规则为准。
      </CardDescription>
    </CardHeader>
    <CardContent>
      <LocalTaxButton />
    </CardContent>
  </Card>
)
