import {
  createHash,
  generateKeyPairSync,
  randomBytes,
  randomUUID,
  sign,
  X509Certificate,
} from 'node:crypto'
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { isIPv4 } from 'node:net'
import { join } from 'node:path'

export const LOCAL_HOST = 'pelto.localhost'

export type Certificate = { cert: string; key: string }

const DAY_MS = 86_400_000
const VALID_DAYS = 397 // browsers refuse certificates that live longer

/**
 * The certificate kept in a folder; made when there is none, when it is about to run out, or when it
 * was made while the clock was ahead.
 */
export function localCertificate(folder: string, host = LOCAL_HOST): Certificate {
  const file = join(folder, 'certificate-and-key.pem')
  try {
    const [cert = '', key = ''] = readFileSync(file, 'utf8').split(/(?=-----BEGIN PRIVATE KEY)/)
    const { validFrom, validTo, ca } = new X509Certificate(cert)
    const [now, from, to] = [Date.now(), Date.parse(validFrom), Date.parse(validTo)]
    // Earlier versions made an authority, which is replaced.
    if (key && !ca && from < now && to > now + 7 * DAY_MS) return { cert, key }
  } catch {
    // There is no certificate yet, or it can't be read.
  }
  const made = createCertificate(host)
  mkdirSync(folder, { recursive: true, mode: 0o700 }) // the services' database joins it here
  // Tests start several services at once. A file that appears whole can't mix two of their keys.
  const unfinished = `${file}.${process.pid}.${randomUUID()}`
  writeFileSync(unfinished, made.cert + made.key, { mode: 0o600 })
  renameSync(unfinished, file)
  return made
}

/** The digest by which Chromium is told to trust this certificate's key, and no other. */
export function keyDigest({ cert }: Pick<Certificate, 'cert'>): string {
  const key = new X509Certificate(cert).publicKey.export({ type: 'spki', format: 'der' })
  return createHash('sha256').update(key).digest('base64')
}

/**
 * A certificate for one host name or IPv4 address, signed by itself. Node.js reads certificates but
 * writes none.
 */
export function createCertificate(host: string, now = Date.now()): Certificate {
  const { privateKey, publicKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' })
  const ecdsaWithSha256 = sequence(oid(0x2a, 0x86, 0x48, 0xce, 0x3d, 0x04, 0x03, 0x02))
  const name = sequence(der(0x31, sequence(oid(0x55, 0x04, 0x03), der(0x0c, Buffer.from(host)))))
  // Clients look an address up among the addresses only, where it stands as four bytes.
  const subject = isIPv4(host)
    ? der(0x87, Buffer.from(host.split('.').map(Number)))
    : der(0x82, Buffer.from(host))
  const serial = randomBytes(16)
  serial[0] = (serial[0]! & 0x7f) | 0x40 // positive, and without a leading zero

  const toSign = sequence(
    der(0xa0, der(0x02, Buffer.of(2))), // version 3
    der(0x02, serial),
    ecdsaWithSha256,
    name,
    sequence(utcTime(now - DAY_MS), utcTime(now + (VALID_DAYS - 1) * DAY_MS)),
    name,
    publicKey.export({ type: 'spki', format: 'der' }),
    der(
      0xa3,
      sequence(
        // No authority: whoever trusts it trusts this host, and nothing else that its key may sign.
        extension(oid(0x55, 0x1d, 0x13), sequence(), true),
        extension(oid(0x55, 0x1d, 0x11), sequence(subject)),
        extension(
          oid(0x55, 0x1d, 0x25),
          sequence(oid(0x2b, 0x06, 0x01, 0x05, 0x05, 0x07, 0x03, 0x01)), // for servers
        ),
      ),
    ),
  )
  const signature = sign('sha256', toSign, privateKey)
  const certificate = sequence(toSign, ecdsaWithSha256, der(0x03, Buffer.of(0), signature))
  return {
    cert: pem('CERTIFICATE', certificate),
    key: privateKey.export({ type: 'pkcs8', format: 'pem' }) as string,
  }
}

// The little of DER that a certificate needs: a tag, a length, the content.

function der(tag: number, ...content: Buffer[]): Buffer {
  const body = Buffer.concat(content)
  const length =
    body.length < 0x80
      ? [body.length]
      : body.length < 0x100
        ? [0x81, body.length]
        : [0x82, body.length >> 8, body.length & 0xff]
  return Buffer.concat([Buffer.of(tag, ...length), body])
}

const sequence = (...content: Buffer[]) => der(0x30, ...content)
const oid = (...bytes: number[]) => der(0x06, Buffer.from(bytes))
const extension = (id: Buffer, value: Buffer, critical = false) =>
  sequence(id, ...(critical ? [der(0x01, Buffer.of(0xff))] : []), der(0x04, value))

function utcTime(time: number): Buffer {
  const digits = new Date(time).toISOString().replace(/\D/g, '')
  return der(0x17, Buffer.from(`${digits.slice(2, 14)}Z`))
}

function pem(label: string, content: Buffer): string {
  const lines = content.toString('base64').match(/.{1,64}/g)!
  return `-----BEGIN ${label}-----\n${lines.join('\n')}\n-----END ${label}-----\n`
}
