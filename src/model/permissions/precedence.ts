// Which of several rules about one permission goes first: the higher priority, then the narrower rule, then a denial.
import { isPresent } from '../../core/values'
import type { AttributeValue, HierarchyAttributeFilter, InheritedPermissionDefinition, SubjectRelation } from './rule'

type Rule = InheritedPermissionDefinition

/** A pair is short for a map of one entry. */
export function getFilterEntries(filter: HierarchyAttributeFilter | null): [string, AttributeValue][] {
  return Array.isArray(filter) ? [filter] : Object.entries(filter ?? {})
}

function countConditions(relation: SubjectRelation | null): number {
  return typeof relation === 'object' ? getFilterEntries(relation).length : 1
}

/** How specific a relation is: filters rank highest (by their size), then distances, then "all", then no relation. */
function rankRelation(relation: SubjectRelation | null): number {
  if (typeof relation === 'number') return 0
  if (relation === 'all') return -1
  return getFilterEntries(relation).length || -2
}

/** The numbers that rules are sorted by, highest first. A later number counts only when the earlier ones are equal. */
function getRanks(rule: Rule): number[] {
  const relation = rule['subj-anc-descs']
  const entities = isPresent(rule['obj-entity']) ? 1 : 0
  const attributes = getFilterEntries(rule['obj-attr']).length
  return [
    rule.priority ?? 0,
    entities + attributes + countConditions(relation),
    attributes,
    entities,
    rankRelation(relation),
    typeof relation === 'number' ? -relation : 0,
    'permit' in rule ? 0 : 1,
  ]
}

/** Negative when `a` goes before `b`. */
export function compareRules(a: Rule, b: Rule): number {
  const ranksOfB = getRanks(b)
  return getRanks(a).reduce((order, rank, i) => order || (ranksOfB[i] ?? 0) - rank, 0)
}
