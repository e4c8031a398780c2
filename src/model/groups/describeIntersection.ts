// Puts an intersection into words, such as "Cashiers & Managers in London or Paris".
import { compare } from '../../core/values'
import { toLabel } from '../text/display'
import { type Clause, getOperands, type Intersection, isClause, mapClause, toClause } from './intersection'

type Sortable = { flavour?: string | null | undefined; sort_name?: string | null | undefined }
type Operand<Group> = Group | Clause<Group>

const functionFlavour = 'org_user__function_id'
const locationFlavour = 'org_user__location_id'

const joinersBetweenFlavours: Record<string, Record<string, string>> = {
  [functionFlavour]: { [functionFlavour]: ' who are ', [locationFlavour]: ' in ' },
  [locationFlavour]: { [functionFlavour]: ' ', [locationFlavour]: ' from ' },
}

/** A clause is sorted and joined as its first group would be. */
function getLead(operand: Operand<Sortable>): Sortable {
  return isClause(operand) ? operand[1] : operand
}

function getFlavour(operand: Operand<Sortable>): string {
  return getLead(operand).flavour ?? ''
}

/** Ad-hoc groups, then functions, then the org, then locations; each kind by sort name. */
function compareOperands(a: Operand<Sortable>, b: Operand<Sortable>): number {
  return (
    Number(getFlavour(a) === locationFlavour) - Number(getFlavour(b) === locationFlavour) ||
    compare(getFlavour(a), getFlavour(b)) ||
    compare(getLead(a).sort_name ?? '', getLead(b).sort_name ?? '')
  )
}

function sortClause<T extends Operand<Sortable>>(clause: Clause<T | undefined>): Clause<T> | undefined {
  const present = getOperands(clause).filter((operand) => operand !== undefined)
  return toClause(clause[0], present.sort(compareOperands))
}

/** Sorts both levels, and leaves out the groups that a look-up did not find. */
export function simplifyIntersection<Group extends Sortable>(
  intersection: Intersection<Group | undefined>,
): Intersection<Group> | undefined {
  return sortClause(mapClause(intersection, (operand) => (isClause(operand) ? sortClause(operand) : operand)))
}

/** The groups in reading order with the joining texts between them, for a view that draws each group itself. */
export function describeIntersection<Group extends Sortable>(
  recipient: Intersection<Group | undefined> | Group | undefined,
): (Group | string)[] {
  if (!Array.isArray(recipient)) return recipient ? [recipient] : []
  const intersection = simplifyIntersection<Group>(recipient)
  return intersection ? describeClause(intersection, false) : []
}

export function getIntersectionName<Group extends Sortable & { name: string }>(
  recipient: Intersection<Group | undefined> | Group | undefined,
): string {
  return describeIntersection<Group>(recipient)
    .map((fragment) => (typeof fragment === 'string' ? fragment : toLabel(fragment.name)))
    .join('')
}

function describeClause<Group extends Sortable>(clause: Intersection<Group>, isNarrowing: boolean): (Group | string)[] {
  const operands = getOperands(clause)
  // A union on its own reads "London & Paris". After another part that it narrows, it reads "in London or Paris".
  const conjunction = clause[0] === 'or' && !isNarrowing ? ' & ' : ' or '
  const lastJoiner = operands.length > 2 ? `,${conjunction}` : conjunction
  return operands.flatMap((operand, i) => {
    const previous = operands[i - 1]
    const followsItsLike = !!previous && (isClause(previous) || getFlavour(previous) === getFlavour(operand))
    const words = isClause(operand) ? describeClause(operand, followsItsLike) : [operand]
    return previous ? [getJoiner(previous, operand, operands[i + 1], lastJoiner), ...words] : words
  })
}

function getJoiner(
  previous: Operand<Sortable>,
  current: Operand<Sortable>,
  next: Operand<Sortable> | undefined,
  lastJoiner: string,
): string {
  if (!isClause(previous) && !isClause(current)) {
    if (next && !isClause(next)) return ', '
    if (getFlavour(previous) === getFlavour(current)) return lastJoiner
  }
  return joinersBetweenFlavours[getFlavour(previous)]?.[getFlavour(current)] ?? ', '
}
