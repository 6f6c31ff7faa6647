/** Names one state transaction for good: the request's idempotency key, and the key of the server's receipt. */
export type DurableUploadIdentity = { readonly protocolVersion: 1; readonly key: string }

const CLIENT_ID = /^[A-Za-z0-9_-]{1,64}$/
const RANGE = /^[A-Za-z0-9_.:-]{1,48}$/

export function stateUploadIdentity(clientId: string, range: string): DurableUploadIdentity {
  if (!CLIENT_ID.test(clientId) || !RANGE.test(range)) {
    throw new Error('Durable upload identity is missing or invalid.')
  }
  const key = `state.1.${clientId}.${range}`
  if (key.length < 16 || key.length > 128) throw new Error('Invalid durable upload key length.')
  return Object.freeze({ protocolVersion: 1, key })
}
