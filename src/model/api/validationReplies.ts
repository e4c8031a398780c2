// The failures that carry a validation error, which conversations, addressees and posts have in common.
import { UserNotPermittedErrorSchema, ValidationErrorSchema, validationTag } from '../conversations/validationError'
import { failureReply } from './envelope'

export const ValidationErrorResponseSchema = failureReply(400, validationTag, { detail: ValidationErrorSchema })

export const NotPermittedResponseSchema = failureReply(403, validationTag, { detail: UserNotPermittedErrorSchema })
