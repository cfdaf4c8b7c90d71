/** What scenes draw furniture with: the symbols of its types, their model files and their icons. */
import { Content, Refusal } from '../http/answers.ts'
import type { Routes } from '../http/call.ts'
import { hasModelFile, modelFile } from '../models/modelFiles.ts'
import type { Point } from '../organisation/geometry.ts'
import type { ComponentType } from '../organisation/records.ts'
import { furnitureIcon } from '../pictures/furnitureIcon.ts'
import { furnitureShape } from '../pictures/furnitureShapes.ts'
import type { Store } from './store.ts'

const line = 'strokeColor:#66788a;strokeWidth:0.02'

export function componentTypeRoutes({ componentTypes, components, floors }: Store): Routes {
  const model = '/rest/v1/componenttypemodel3d/:id'
  const icon = '/rest/v1/componenttypeicon/:id'
  const typeOfModel = (id: string | undefined) => {
    const type = componentTypes.find(Number(id) - modelsFrom)
    if (!hasModelFile(type.name)) throw new Refusal(404, `There is no model "${id}".`)
    return type
  }
  return {
    'GET /rest/v1/floor/:id/componenttypewithgraphics/used/all': ({ params }) => {
      const { id } = floors.find(params['id'])
      const here = components.all().filter(({ floorId }) => floorId === id)
      const used = new Set(here.map(({ typeId }) => typeId))
      return componentTypes
        .all()
        .filter(type => used.has(type.id))
        .map(withGraphics)
    },
    [`GET ${model}`]: ({ params }) => modelOf(typeOfModel(params['id'])),
    [`GET ${model}/modelfiledata`]: ({ params }) => {
      const text = modelFile(typeOfModel(params['id']).name)
      if (text === null) throw new Refusal(404, 'The file is missing.')
      return new Content('application/octet-stream', text)
    },
    // an icon has the id of its type
    [`GET ${icon}`]: ({ params }) => {
      const { id, name } = componentTypes.find(params['id'])
      return { id, uid: `componenttypeicon-${id}`, fileName: `${name}.png` }
    },
    [`GET ${icon}/filedata`]: ({ params }) =>
      new Content('image/png', furnitureIcon(componentTypes.find(params['id']).name)),
  }
}

const modelsFrom = 100

function withGraphics(type: ComponentType) {
  const { outline, details } = furnitureShape(type.name)
  return {
    id: type.id,
    name: type.name,
    graphics: [
      polygon(`${line};fillPattern:SOLID;fillFgColor:#ffffff;fillBgColor:#ffffff`, [...outline, outline[0]!]),
      ...details.map(points => polygon(line, points)),
    ],
    ...(hasModelFile(type.name) && { model3D: modelOf(type) }),
  }
}

const polygon = (style: string, coords: Point[]) => ({ style, coords })

function modelOf({ id, name }: ComponentType) {
  return {
    id: id + modelsFrom,
    uid: `componenttypemodel3d-${id}`,
    type: 'FBX_FILE',
    modelFileUploaded: true,
    modelFileName: `${name}.fbx`,
    modelFileSize: modelFile(name)?.length ?? 20_000,
  }
}
