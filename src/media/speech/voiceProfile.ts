/** The voice of all recorded words. A new voice gets a new id, and with it every key changes. */
export const profile = Object.freeze({
  id: 'aoede-ja-normal-v1',
  voice: Object.freeze({ languageCode: 'ja-JP', name: 'ja-JP-Chirp3-HD-Aoede' }),
  audioConfig: Object.freeze({ audioEncoding: 'MP3', sampleRateHertz: 24_000 }),
})
