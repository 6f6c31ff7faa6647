import { connect, createServer, type AddressInfo, type Socket } from 'node:net'

const BYTES_PER_MS = 200 // 1.6 Mbit/s
const ROUND_TRIP_MS = 150
/** What waits in the network's own buffers, before the sender notices that the line is full. */
const BUFFERED_MS = 200

/**
 * A slow line to a port of this machine, which all connections share. The browser's own emulation
 * slows down each request by itself, and leaves out those of workers.
 */
export async function startSlowLine(port: number) {
  let freeAt = 0
  const sockets = new Set<Socket>()

  const line = createServer((browser) => {
    const server = connect(port, '127.0.0.1')
    const toServer = inOrder(server)
    const toBrowser = inOrder(browser)
    const openAt = performance.now() + ROUND_TRIP_MS // of the connection itself
    browser.on('data', (chunk) => toServer.write(chunk, openAt))
    server.on('data', (chunk) => {
      const now = performance.now()
      freeAt = Math.max(freeAt, now) + chunk.length / BYTES_PER_MS
      toBrowser.write(chunk, freeAt + ROUND_TRIP_MS)
      if (freeAt - now < BUFFERED_MS) return
      server.pause()
      setTimeout(() => server.resume(), freeAt - now - BUFFERED_MS)
    })
    browser.on('close', () => server.destroy())
    server.on('close', toBrowser.end)
    for (const socket of [browser, server]) {
      sockets.add(socket)
      socket.on('error', () => {}) // a closed page leaves its connections
      socket.on('close', () => sockets.delete(socket))
    }
  })
  await new Promise<void>((resolve) => void line.listen(0, '127.0.0.1', resolve))
  return {
    port: (line.address() as AddressInfo).port,
    close() {
      for (const socket of sockets) socket.destroy()
      line.close()
    },
  }
}

/** Writes each chunk at its time, but never before those that came earlier. */
function inOrder(socket: Socket) {
  let last = Promise.resolve()
  const after = (time: number, step: () => void) => {
    last = last.then(async () => {
      const wait = time - performance.now()
      if (wait > 0) await new Promise((resolve) => setTimeout(resolve, wait))
      step()
    })
  }
  return {
    write: (chunk: Buffer, time: number) => after(time, () => socket.write(chunk)),
    end: () => after(0, () => socket.destroy()),
  }
}
