import { createVideoPlayer as createPlayer, type VideoPlayer, type VideoSource } from 'expo-video'

// Stands in for `expo-video` in the browser build of the phone's player. It is the package's own half
// for browsers, with what its halves for phones do besides: they begin where they are told to before
// they have loaded, tell of the picture's size, and free the decoder.

export { VideoView } from 'expo-video'

type BrowserPlayer = VideoPlayer & {
  src: VideoSource
  mountVideoView(video: HTMLVideoElement): void
}

export function createVideoPlayer(source: { uri: string }): VideoPlayer {
  const player = createPlayer(source) as BrowserPlayer
  let element: HTMLVideoElement | undefined
  Object.defineProperty(player, 'currentTime', {
    configurable: true,
    set(seconds: number) {
      player.src = { uri: `${source.uri}#t=${seconds}` }
    },
  })
  const mount = player.mountVideoView.bind(player)
  player.mountVideoView = (video) => {
    delete (player as Partial<VideoPlayer>).currentTime
    element = video
    video.playsInline = true
    video.style.maxWidth = 'none' // the page's style sheet limits it
    const tellSize = () =>
      player.emit('sourceLoad', {
        videoSource: source,
        duration: video.duration,
        availableVideoTracks: [
          { size: { width: video.videoWidth, height: video.videoHeight } },
        ] as never,
        availableSubtitleTracks: [],
        availableAudioTracks: [],
      })
    if (video.readyState > 0) tellSize()
    else video.addEventListener('loadedmetadata', tellSize, { once: true })
    mount(video)
  }
  player.release = () => {
    element?.removeAttribute('src')
    element?.load()
  }
  return player
}
