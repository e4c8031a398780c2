// Loading a part of the program that few people need, such as a large table or library.

const pausesMs = [1000, 4000]

/** `load` is an `import()`. Networks fail now and then, so it is tried again before the promise rejects. */
export async function loadPart<Part>(load: () => Promise<Part>): Promise<Part> {
  for (const pause of pausesMs) {
    try {
      return await load()
    } catch {
      await new Promise((resolve) => setTimeout(resolve, pause))
    }
  }
  return load()
}
