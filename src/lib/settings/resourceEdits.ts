import type { ReadContract } from '@/lib/query/reads'

/** How to show an edit of a setting while its write is still on its way. */
export type ResourceEdits<Pending = unknown, Choice = unknown> = Readonly<{
  source: ReadContract<readonly Pending[]>
  select(pending: readonly Pending[]): Choice | undefined
}>

const edits = new WeakMap<object, ResourceEdits<never>>()

/** Keeps the edits for a setting. The first ones stay. */
export function bindResourceEdits<Resource extends object, Pending, Choice>(
  resource: Resource,
  own: ResourceEdits<Pending, Choice>,
): Resource {
  if (!edits.has(resource)) edits.set(resource, own as unknown as ResourceEdits<never>)
  return resource
}

export function resourceEdits<Pending = unknown, Choice = unknown>(
  resource: object,
): ResourceEdits<Pending, Choice> | undefined {
  return edits.get(resource) as unknown as ResourceEdits<Pending, Choice> | undefined
}
