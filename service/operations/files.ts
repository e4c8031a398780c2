// Uploading files, listing one's uploads, and searching for GIFs.
import { FilePageQuerySchema } from '../../src/model/api/files'
import { GifSearchParamsSchema, TrendingGifsParamsSchema } from '../../src/model/files/gifs'
import { permissionKeys } from '../../src/model/permissions/keys'
import type { Infer } from '../../src/model/schema'
import { takeTime } from '../data'
import { addUpload, storeFile } from '../files'
import { refuse, type SentFile } from '../http'
import { isFoundBy } from '../names'
import { getPageByIds } from '../paging'
import { type Call, inOrg, requirePermission, signedIn } from '../routing'

/** The stand-in's virus scanner finds this word, in a file's name or in its content. */
const virusMark = 'infected'

/**
 * Every stored upload passes through here first. The name is lower-cased before the comparison, so
 * `Infected.pdf` is refused, while the content is compared as it was sent.
 */
function getCleanFile({ file }: Call): SentFile {
  if (!file) refuse(400, 'The form has no file')
  const isInfected = file.name.toLowerCase().includes(virusMark) || file.content.includes(virusMark)
  return isInfected ? refuse(422, { reason: 'virus-detected' }) : file
}

/**
 * Serves both GIF routes. Hyphens in a slug become spaces so that its parts are matched as words.
 * The page is cut after filtering, so `total_count` covers all matches: with 10 found, offset 3
 * and limit 2, it says 10 while `count` is 2.
 */
function findGifs({ data }: Call, { q, limit = 25, offset = 0 }: Infer<typeof GifSearchParamsSchema>) {
  const found = data.gifs.filter(({ slug = '' }) => isFoundBy(q, slug.replaceAll('-', ' ')))
  const page = found.slice(offset, offset + limit)
  return { format: 'gif', pagination: { total_count: found.length, count: page.length, offset }, data: page }
}

export const fileRoutes = [
  ...signedIn({
    'GET gifs/search': (call) => findGifs(call, call.query(GifSearchParamsSchema)),
    'GET gifs/trending': (call) => findGifs(call, { ...call.query(TrendingGifsParamsSchema), q: '' }),
  }),

  ...inOrg({
    'POST org-users/:me/files'(call) {
      // Comes before storing, so a refused file leaves neither content nor a list entry behind.
      const file = getCleanFile(call)
      const path = storeFile(call.data, file)
      // The file's own name is kept in the list entry, next to the path under which it was stored.
      addUpload(call.data, call.orgUser, path, file.name, takeTime(call.data))
      return path
    },

    'POST admin-console/upload'(call) {
      requirePermission(call, permissionKeys.orgAdmin)
      // No `addUpload` here, so a file sent from the console does not turn up in the sender's own
      // list.
      return storeFile(call.data, getCleanFile(call))
    },

    'GET org-users/:me/file-uploads'({ data, org, me, query }) {
      // Both ids must match: what the same person uploaded in another org stays out of the list.
      const own = data.uploads.filter(({ org_id, user_id }) => org_id === org.id && user_id === me)
      return {
        'file-uploads': getPageByIds(
          own,
          (upload) => [upload.upload_id, upload.updated_at],
          query(FilePageQuerySchema),
        ),
      }
    },
  }),
]
