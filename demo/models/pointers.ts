/** Signs that lead to a piece of furniture: a pin over it, with a word on its head. */
import { faceGeometry } from './geometries.ts'
import { colorOf, objectType, type Template } from './graphModel.ts'
import { colors } from './materials.ts'
import { ellipse, flat, rounded, type Surface, vector } from './surfaces.ts'

const head = { bottom: 0.7, top: 0.78 }
/** In front of its piece, since behind that may be a wall. */
const forward = 0.35

export const pointerTemplate: Template = {
  objType: objectType.pointer,
  objId: 0,
  templateType: 'GEOMETRY',
  geometries: [faceGeometry({ materialName: 'painted', painted: true }, [{ of: pin() }])],
  texts: [
    {
      outputValue: 'TV',
      scale: vector(0.25, 0.25, 1),
      rotation: vector(0, 0, 0),
      position: vector(0, forward, head.top + 0.01),
      halign: 'CENTER',
      valign: 'MIDDLE',
      color: colorOf('#ffffff'),
    },
  ],
}

function pin(): Surface[] {
  const rim = ellipse(0.6, 0.6, [0, forward], 16).map(({ x, y }) => vector(x, y, head.bottom))
  const tip = vector(0, forward, 0)
  const cone = rim.map((corner, index) => flat(colors.sea, [tip, rim[(index + 1) % rim.length]!, corner]))
  return [...cone, rounded(colors.sea, ellipse(0.6, 0.6, [0, forward], 16), head.bottom, head.top, 0.02)]
}
