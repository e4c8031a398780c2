// A GIF, as a silent video in a loop. It loads and plays only while it is on screen.
import { useEffect, useRef, useState } from 'react'
import { findGifUrl, type GifFormat } from '../../model/files/gifs'
import { Icon } from '../../ui/Icon'
import { UploadedImage } from './UploadedImage'
import './media.css'

export function GifVideo({ id, format, isPaused }: { id: string; format: GifFormat; isPaused: boolean }) {
  const ref = useRef<HTMLVideoElement>(null)
  const [isOnScreen, setOnScreen] = useState(false)

  useEffect(() => {
    const observer = new IntersectionObserver((entries) => setOnScreen(entries.at(-1)?.isIntersecting === true))
    if (ref.current) observer.observe(ref.current)
    return () => observer.disconnect()
  }, [])

  useEffect(() => {
    // A video that cannot play stays transparent, and the still behind it shows.
    if (isOnScreen && !isPaused) ref.current?.play().catch(() => {})
    else ref.current?.pause()
  }, [isOnScreen, isPaused])

  return (
    <>
      <UploadedImage path={findGifUrl(id, 'still')} width={null} alt="" fallback={<Icon name="gif" />} />
      <video ref={ref} preload="none" src={findGifUrl(id, format)} muted loop playsInline />
    </>
  )
}
