/** The signs that show where a piece of furniture is: a pin above it, with a text on its head. */

import { createInstance, type ObjectPlacement } from './furnitureTemplates.ts'
import { createFaceGeometry } from './geometries.ts'
import { objectType, parseColor, type Template, type TemplateInstance } from './graphModel.ts'
import { colors } from './materials.ts'
import { atHeight, ellipseOutline, extrude, flatSurface, type Surface, vector } from './surfaces.ts'

const headBottom = 0.7
const headTop = 0.78
/** The pin is in front of the furniture, because there can be a wall behind it. */
const distanceToFront = 0.35

export const pointerTemplate: Template = {
  objType: objectType.pointer,
  objId: 0,
  templateType: 'GEOMETRY',
  geometries: [createFaceGeometry({ materialName: 'painted', hasVertexColors: true }, [{ shapes: createPin() }])],
  texts: [
    {
      outputValue: 'TV',
      scale: vector(0.25, 0.25, 1),
      rotation: vector(0, 0, 0),
      position: vector(0, distanceToFront, headTop + 0.01),
      halign: 'CENTER',
      valign: 'MIDDLE',
      color: parseColor('#ffffff'),
    },
  ],
}

/** Creates a cone with its tip at the bottom, and a flat head on top of it. */
function createPin(): Surface[] {
  const headOutline = ellipseOutline(0.6, 0.6, [0, distanceToFront], 16)
  const tip = vector(0, distanceToFront, 0)
  const rim = atHeight(headOutline, headBottom)
  const cone = rim.map((corner, index) => {
    const nextCorner = rim[(index + 1) % rim.length]!
    return flatSurface(colors.sea, [tip, nextCorner, corner])
  })
  return [...cone, extrude(colors.sea, headOutline, headBottom, headTop, 0.02)]
}

export function createPointerInstance(placement: ObjectPlacement): TemplateInstance {
  return createInstance(pointerTemplate, objectType.pointer, placement)
}
