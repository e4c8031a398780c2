// Made-up hosts of the video and GIF services, for tests in the happy-dom environment.

const settings = {
  'youtube-host': 'tube.test',
  'youtube-short-host': 'yt.test',
  'vimeo-host': 'films.test',
  'giphy-host': 'gifs.test',
  'giphy-media-url': 'https://m{0-4}.gifs.test',
}

export function setMediaHosts(): void {
  for (const [name, content] of Object.entries(settings)) {
    document.head.append(Object.assign(document.createElement('meta'), { name, content }))
  }
}
