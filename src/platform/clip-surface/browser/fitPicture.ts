import type { ClipSurfaceConfiguration } from '../contract'

/**
 * Lets the part of the picture above the crop cover its frame: the band for a landscape picture,
 * the whole surface for a portrait one. All in shares, so that it follows the window's size.
 */
export function fitPicture(
  frame: HTMLElement,
  video: HTMLVideoElement,
  { foregroundTop, foregroundHeight, sourceBottomCrop }: ClipSurfaceConfiguration,
): void {
  const { videoWidth: width, videoHeight: height } = video
  const isLandscape = width >= height
  const kept = 1 - sourceBottomCrop
  Object.assign(frame.style, {
    position: 'absolute',
    top: percent(isLandscape ? foregroundTop : 0),
    height: percent(isLandscape ? foregroundHeight : 1),
    width: '100%',
    overflow: 'hidden',
    containerType: 'size',
  })
  Object.assign(video.style, {
    position: 'absolute',
    top: '50%',
    left: '50%',
    width: `max(100cqw, ${(100 * width) / (height * kept)}cqh)`,
    maxWidth: 'none',
    transform: `translate(-50%, ${percent(-kept / 2)})`,
  })
}

const percent = (share: number) => `${share * 100}%`
