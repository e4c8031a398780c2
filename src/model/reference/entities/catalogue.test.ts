import { expect, test } from 'vitest'
import { entities } from './catalogue'
import type { Entity } from './entity'

const byClass: Record<string, Entity> = entities

function getKeyColumns({ key, secondaryTables }: Entity): string[] {
  return [key, ...Object.values(secondaryTables ?? {}).map((table) => table.key)].flatMap((key) => key.split(/[() ]+/))
}

test('no class hides another of the same name', () => {
  expect(Object.keys(entities)).toHaveLength(57)
})

test('columns are copied only into known entities, which can be found by the foreign key', () => {
  const copies = Object.values(byClass).flatMap((entity) => Object.values(entity.denormTargets ?? {}))
  expect(copies).not.toEqual([])
  for (const { target, foreignKey } of copies) {
    const entity = byClass[target]
    expect(entity && getKeyColumns(entity), target).toEqual(expect.arrayContaining(foreignKey))
  }
})
