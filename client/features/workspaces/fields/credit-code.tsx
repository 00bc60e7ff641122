/*
 * Shows the credit code field and, while the form can be filled in, what the code reveals.
 * CreditCode does not ask for the preview itself: useCodePreview builds the request from three
 * watched form values, and its result reaches CreditCode through props. Both parts need a
 * react-hook-form context as well as the company form's own context.
 */
import type { ComponentProps } from 'react'
import { useWatch } from 'react-hook-form'
import type { LocationPreview } from '#domain/workspaces/api.ts'
import { CheckCharacterHint } from './check-character-hint.tsx'
import { useCompanyForm } from './company-form.tsx'
import { Fact } from './fact.tsx'
import { LocationPreviewPanel } from './location-preview-panel.tsx'
import { type Preview, useLocationPreview } from './use-previews.ts'

/** What the code in the form says about the company's place. */
export function useCodePreview(): Preview<LocationPreview> {
  const { isReading } = useCompanyForm()
  // Watched without a control, so the form comes from context; a change to one of the three values
  // leads to a new preview request.
  const [jurisdiction, code, address] = useWatch({
    name: ['jurisdiction_profile.jurisdiction', 'unified_social_credit_code', 'registered_address'],
  })
  return useLocationPreview({
    unifiedSocialCreditCode: code,
    registeredAddress: address,
    jurisdiction,
    enabled: !isReading,
  })
}

interface CreditCodeProps
  extends Pick<ComponentProps<typeof Fact>, 'label' | 'placeholder' | 'isRequired'>,
    ComponentProps<typeof LocationPreviewPanel> {}

/** The mainland's code for a business, with what was read from it. */
export function CreditCode({ label, placeholder, isRequired, ...read }: CreditCodeProps) {
  const { isReading } = useCompanyForm()
  // An unset code becomes an empty string, because the length check below needs a string; 17
  // characters show no panel, 18 do.
  const code: string = useWatch({ name: 'unified_social_credit_code' }) ?? ''
  return (
    <Fact name="unified_social_credit_code" label={label} isRequired={isRequired} {...(placeholder && { placeholder })}>
      {!isReading && (
        <>
          <CheckCharacterHint code={code} />
          {code.length === 18 && <LocationPreviewPanel {...read} />}
        </>
      )}
    </Fact>
  )
}
