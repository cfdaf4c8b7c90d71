/** The routes with which scenes show furniture: the symbols, model files and icons of component types. */

import type { RouteRequest, Routes } from '../http/request.ts'
import { ContentResponse, HttpError } from '../http/responses.ts'
import { hasModelFile, modelFile } from '../models/modelFiles.ts'
import type { Point } from '../organisation/geometry.ts'
import type { ComponentType } from '../organisation/records.ts'
import { createFurnitureIcon } from '../pictures/furnitureIcon.ts'
import { furnitureSymbol } from '../pictures/furnitureSymbols.ts'
import type { Store } from './store.ts'

/** The id of a model is the id of its component type plus this number. An icon has the same id as its type. */
const firstModelId = 100

/**
 * Creates the routes from three tables of the store. The list for a floor contains the model
 * infos, whose ids lead to the model routes, while icons are requested by the type's own id.
 */
export function componentTypeRoutes({ componentTypes, components, floors }: Store): Routes {
  const modelPath = '/rest/v1/componenttypemodel3d/:id'
  const iconPath = '/rest/v1/componenttypeicon/:id'

  function typeOfModel({ params }: RouteRequest): ComponentType {
    // Undoes the offset of `modelInfo`: model 107 belongs to type 7. An id that leads to no type
    // fails in the table.
    const type = componentTypes.getOrFail(Number(params['id']) - firstModelId)
    if (!hasModelFile(type.name)) throw new HttpError(404, `There is no model "${params['id']}".`)
    return type
  }

  return {
    'GET /rest/v1/floor/:id/componenttypewithgraphics/used/all': ({ params }) => {
      const floor = floors.getOrFail(params['id'])
      const componentsOnFloor = components.all().filter(({ floorId }) => floorId === floor.id)
      // The set keeps each type once, however many pieces of it stand on the floor. The result
      // follows the order of the type table.
      const usedTypeIds = new Set(componentsOnFloor.map(({ typeId }) => typeId))
      return componentTypes
        .all()
        .filter(({ id }) => usedTypeIds.has(id))
        .map(typeWithGraphics)
    },
    [`GET ${modelPath}`]: request => modelInfo(typeOfModel(request)),
    [`GET ${modelPath}/modelfiledata`]: request => {
      const fileContent = modelFile(typeOfModel(request).name)
      // A type can be listed with a model although its file is null. The info route still answers
      // then, and only this download fails.
      if (fileContent === null) throw new HttpError(404, 'The file is missing.')
      return new ContentResponse('application/octet-stream', fileContent)
    },
    [`GET ${iconPath}`]: ({ params }) => {
      const { id, name } = componentTypes.getOrFail(params['id'])
      return { id, uid: `componenttypeicon-${id}`, fileName: `${name}.png` }
    },
    [`GET ${iconPath}/filedata`]: ({ params }) => {
      const { name } = componentTypes.getOrFail(params['id'])
      return new ContentResponse('image/png', createFurnitureIcon(name))
    },
  }
}

const lineStyle = 'strokeColor:#66788a;strokeWidth:0.02'
const outlineStyle = `${lineStyle};fillPattern:SOLID;fillFgColor:#ffffff;fillBgColor:#ffffff`

/** Returns the type with its symbol as polygons, and with its 3D model if there is one. */
function typeWithGraphics(type: ComponentType) {
  const { outline, details } = furnitureSymbol(type.name)
  // Repeats the first corner at the end, so four corners become five points and the last edge is
  // drawn too. The detail lines stay open.
  const closedOutline = [...outline, outline[0]!]
  return {
    id: type.id,
    name: type.name,
    graphics: [
      { style: outlineStyle, coords: closedOutline },
      ...details.map((line: Point[]) => ({ style: lineStyle, coords: line })),
    ],
    ...(hasModelFile(type.name) && { model3D: modelInfo(type) }),
  }
}

/**
 * Describes the model without its content. The file is fetched just to measure its length, and a
 * null file is reported with 20,000 instead, so that the info looks like that of an existing file.
 */
function modelInfo({ id, name }: ComponentType) {
  const sizeOfMissingFile = 20_000
  return {
    id: id + firstModelId,
    uid: `componenttypemodel3d-${id}`,
    type: 'FBX_FILE',
    modelFileUploaded: true,
    modelFileName: `${name}.fbx`,
    modelFileSize: modelFile(name)?.length ?? sizeOfMissingFile,
  }
}
