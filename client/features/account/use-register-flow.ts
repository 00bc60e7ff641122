import { type FormEvent, useState } from 'react'
import { useNavigate } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { call } from '#client/core/request/call.ts'
import { apiUrl } from '#client/core/settings.ts'
import { registrationApi } from '#domain/account/api.ts'
import { ownWords } from '#domain/failures.ts'
import { acceptPendingInvite } from './accept-pending-invite.ts'
import { goToSignInTarget, signInRoads } from './sign-in-target.ts'

export interface RegisterValues {
  name: string
  email: string
  password: string
  confirm: string
  code: string
}

export interface RegisterFlowOptions {
  /** Where the new user goes; it may depend on the workspace that they joined on the way. */
  destination: string | ((joined: string | null) => string)
  acceptInvite?: () => Promise<string | null>
  initialValues?: Partial<RegisterValues>
  /** Says what is wrong, and answers whether nothing is. */
  validate: (values: RegisterValues) => boolean
  messages: { sendCodeFailed: string; registerFailed: string }
  /** What a failure says, for readers of another language than the service's. */
  wordsFor?: (failure: unknown, fallback: string) => string
  /** Says a failure at the field that it is about, and answers whether there is one. */
  refusedAtField?: (failure: unknown) => boolean
  onCodeSent?: () => void
  onRegistered?: (joined: string | null) => void
}

const empty: RegisterValues = { name: '', email: '', password: '', confirm: '', code: '' }

/** Registration in two steps: the details, then the code that was mailed. */
export function useRegisterFlow(options: RegisterFlowOptions) {
  const { wordsFor = ownWords } = options
  const { signIn } = useAuth()
  const navigate = useNavigate()
  const [values, setValues] = useState<RegisterValues>({ ...empty, ...options.initialValues })
  const [step, setStep] = useState<'form' | 'verify'>('form')
  const [error, setError] = useState('')
  const [mailbox, setMailbox] = useState<string>()
  const [codeSending, setCodeSending] = useState(false)
  const [submitting, setSubmitting] = useState(false)

  const isValid = () => {
    setError('')
    return options.validate(values)
  }

  const showFailure = (failure: unknown, fallback: string) => {
    if (!options.refusedAtField?.(failure)) setError(wordsFor(failure, fallback))
  }

  const sendCode = async () => {
    if (!isValid()) return
    setCodeSending(true)
    try {
      const sent = await call(registrationApi.sendCode, { body: { email: values.email } })
      setMailbox(sent.mailbox && apiUrl(sent.mailbox))
      setStep('verify')
      options.onCodeSent?.()
    } catch (failure) {
      showFailure(failure, options.messages.sendCodeFailed)
    } finally {
      setCodeSending(false)
    }
  }

  const register = async (event?: FormEvent) => {
    event?.preventDefault()
    if (!isValid()) return
    setSubmitting(true)
    try {
      const { email, password, name, code } = values
      await call(registrationApi.register, { body: { email, password, name, code, terms_accepted: true } })
      const signedIn = await signIn(email, password)
      if (signedIn.error) throw signedIn.error
      const joined = await (options.acceptInvite ?? acceptPendingInvite)()
      options.onRegistered?.(joined)
      const { destination } = options
      goToSignInTarget(typeof destination === 'string' ? destination : destination(joined), signInRoads(navigate))
    } catch (failure) {
      showFailure(failure, options.messages.registerFailed)
    } finally {
      setSubmitting(false)
    }
  }

  const setField = (field: keyof RegisterValues, value: string) =>
    setValues((present) => ({ ...present, [field]: value }))

  return {
    values,
    setValues,
    setField,
    step,
    setStep,
    error,
    setError,
    /** Where the code can be read while the service has no mail server. */
    mailbox,
    codeSending,
    submitting,
    sendCode,
    register,
  }
}
