// Prints every measurement beside its aim.
import type { Measurement } from './measure'
import { measureSchemas } from './schemas'

const measurements: Measurement[] = [...(await measureSchemas())]

console.table(
  Object.fromEntries(
    measurements.map(({ name, ratio, aim }) => [name, { ratio: Number(ratio.toFixed(2)), aim, met: ratio <= aim }]),
  ),
)
