/** A person's initials on a colour of their own, as a picture. */

/** The same text always gives the same colour. */
export function stringToColor(text: string): string {
  let hash = 0
  for (let index = 0; index < text.length; index++) hash = (Math.imul(31, hash) + text.charCodeAt(index)) >>> 0
  const bytes = [hash & 0xff, (hash >> 8) & 0xff, (hash >> 16) & 0xff]
  return `#${bytes.map(byte => byte.toString(16).padStart(2, '0')).join('')}`
}

/** Answers the picture's data address. */
export function avatarFromName(name: string, size = 40): string {
  const canvas = document.createElement('canvas')
  canvas.width = size
  canvas.height = size
  const centre = size / 2
  const picture = canvas.getContext('2d')!
  picture.fillStyle = stringToColor(name)
  picture.arc(centre, centre, centre, 0, 2 * Math.PI)
  picture.fill()
  picture.fillStyle = 'white'
  picture.font = `bold ${centre}px Arial, sans-serif`
  picture.textAlign = 'center'
  picture.textBaseline = 'middle'
  picture.fillText(initialsOf(name), centre, centre)
  return canvas.toDataURL('image/png')
}

const avatars = new Map<string, string>()

/** Drawn once: lists show the same people again and again. */
export function avatarOf(name: string): string {
  if (!avatars.has(name)) avatars.set(name, avatarFromName(name))
  return avatars.get(name)!
}

function initialsOf(name: string): string {
  const initials = name.split(' ').map(part => part.charAt(0).toUpperCase())
  return initials.join('').slice(0, 2)
}
