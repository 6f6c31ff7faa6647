/*
 * Tests candidate paths in order and returns the first that exists: the one in `CHROMIUM`, then
 * the folders of `PATH`, then fixed install paths. A `CHROMIUM` that points nowhere is passed over
 * without an error.
 */
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

const NAMES = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'chrome',
  'msedge',
]
const ELSEWHERE = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
  'C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe',
]

/** The path of a Chromium-based browser on this machine, if there is one. `CHROMIUM` names another. */
export function findChromium(): string | undefined {
  // The folder counts before the name: a `chrome` in the first folder beats a `chromium` in the
  // second.
  const onPath = (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) => NAMES.map((name) => join(folder, name)))
  return [process.env.CHROMIUM ?? '', ...onPath, ...ELSEWHERE].find(
    (path) => path !== '' && existsSync(path),
  )
}
