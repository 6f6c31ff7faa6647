import { DataBindMode, Fit, RiveFileFactory, RiveView } from '@rive-app/react-native'
import type { RiveFile, RiveViewRef } from '@rive-app/react-native'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import type { AnimatedArtwork, AnimationViewProps } from './contract'

export const animatedArtwork: AnimatedArtwork = {
  load(source) {
    const file = files.get(source) ?? RiveFileFactory.fromSource(source, undefined)
    files.set(source, file)
    file.catch(() => files.delete(source))
    return file
  },
  AnimationView,
}

/** By source. A view draws an artboard of its own, so one file serves them all, and none closes it. */
const files = new Map<number, Promise<RiveFile>>()

function AnimationView({ file, stateMachine, frameRate, onReady, onError }: AnimationViewProps) {
  // The view takes its callbacks once: a new one for each drawing would start it all over.
  const [hybridRef] = useState(() => ({
    f(view: RiveViewRef) {
      view.awaitViewReady().then(
        (ready) => (ready ? onReady(() => view.play()) : onError()),
        () => onError(),
      )
    },
  }))
  return (
    <RiveView
      file={file as RiveFile}
      stateMachineName={stateMachine}
      dataBind={DataBindMode.None}
      autoPlay={false}
      frameRate={frameRate}
      fit={Fit.Contain}
      hybridRef={hybridRef}
      onError={onError}
      style={StyleSheet.absoluteFill}
    />
  )
}
