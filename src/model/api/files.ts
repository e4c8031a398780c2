// The parameters of the calls on a person's uploaded files.
import * as v from 'valibot'
import { extend, nullishFields } from '../derive'
import { FileEventDetailsSchema } from '../files/fileUpload'
import { integer, record, string, uuid } from '../schema'
import { authenticatedParams, OrgPathParamSchema } from './request'

export const FileCallParamsSchema = authenticatedParams(extend(OrgPathParamSchema, { 'org-user-id': uuid }))
export const UploadCallParamsSchema = extend(FileCallParamsSchema, { 'upload-id': uuid })
export const UploadStatusParamsSchema = extend(UploadCallParamsSchema, { details: FileEventDetailsSchema })

export const FilePageQuerySchema = nullishFields(record({ before: uuid, after: uuid, limit: integer }))

export const MultipartFilePartSchema = record({ filename: v.unknown(), 'content-type': string, f: v.unknown() })
