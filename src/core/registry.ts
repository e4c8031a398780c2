// A record of every id that has been defined. A test compares it with the ids that are declared as types.

/** Each kind is named after the interface that declares its ids. */
export type DefinitionKind =
  | 'Events'
  | 'Effects'
  | 'Inputs'
  | 'Subscriptions'
  | 'Lists'
  | 'Views'
  | 'Menus'
  | 'PictureTargets'
  | 'AttachmentTargets'
  | 'CachedReplies'

export const definitions: [kind: DefinitionKind, id: string][] = []
