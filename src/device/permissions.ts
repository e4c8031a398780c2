// Android's permission to read pictures and videos from the phone's storage.
import { describeError } from '../model/errorDesc'
import { getFacility, type PermissionAnswer } from './bridge'
import { callBridge } from './outcome'
import { isAndroid } from './platform'

/** Asks the user unless the permission is held already, and rejects when they refuse. Other platforms need none. */
export async function ensureReadStoragePermission(): Promise<void> {
  if (!isAndroid()) return
  const permissions = getFacility('permissions')
  const ask = (method: 'checkPermission' | 'requestPermission') =>
    callBridge<PermissionAnswer>('check-permission failure', (ok, fail) =>
      permissions[method](permissions.READ_EXTERNAL_STORAGE, ok, fail),
    )
  if ((await ask('checkPermission')).hasPermission || (await ask('requestPermission')).hasPermission) return
  throw describeError('could not acquire permission: :read-external-storage')
}
