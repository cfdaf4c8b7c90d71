/** Draws avatars: a user's initials on a colour that depends on the name. */

/** Returns a colour such as "#627801" that depends only on the text. */
export function stringToColor(text: string): string {
  let hash = 0
  for (let index = 0; index < text.length; index++) hash = (Math.imul(31, hash) + text.charCodeAt(index)) >>> 0
  const bytes = [hash & 0xff, (hash >> 8) & 0xff, (hash >> 16) & 0xff]
  return `#${bytes.map(byte => byte.toString(16).padStart(2, '0')).join('')}`
}

/** Draws a circle with the user's initials. Returns the picture as a data URL. */
export function avatarFromName(name: string, size = 40): string {
  const canvas = document.createElement('canvas')
  canvas.width = size
  canvas.height = size
  const centre = size / 2
  const context = canvas.getContext('2d')!
  context.fillStyle = stringToColor(name)
  context.arc(centre, centre, centre, 0, 2 * Math.PI)
  context.fill()
  context.fillStyle = 'white'
  context.font = `bold ${centre}px Arial, sans-serif`
  context.textAlign = 'center'
  context.textBaseline = 'middle'
  context.fillText(initialsOf(name), centre, centre)
  return canvas.toDataURL('image/png')
}

const cachedAvatars = new Map<string, string>()

/** Like `avatarFromName`, but caches the pictures, because lists show the same users many times. */
export function avatarOf(name: string): string {
  if (!cachedAvatars.has(name)) cachedAvatars.set(name, avatarFromName(name))
  return cachedAvatars.get(name)!
}

function initialsOf(name: string): string {
  const initials = name.split(' ').map(part => part.charAt(0).toUpperCase())
  return initials.join('').slice(0, 2)
}
