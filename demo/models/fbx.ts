/** Creates FBX files: a format for 3D models, here in its text form. */

import { parseColor } from './graphModel.ts'
import type { Surface } from './surfaces.ts'

/** Creates a file with one mesh, whose vertices have colours. z points upwards. */
export function createFbx(name: string, surfaces: readonly Surface[], unitsPerMetre: number): string {
  const corners = surfaces.flatMap(surface => surface.corners)
  const colors = surfaces.flatMap(surface => surface.corners.map(() => parseColor(surface.color)))
  const positions = corners.flatMap(({ position: { x, y, z } }) => {
    return [x * unitsPerMetre, y * unitsPerMetre, z * unitsPerMetre]
  })
  const normals = corners.flatMap(({ normal }) => [normal.x, normal.y, normal.z])
  const colorValues = colors.flatMap(({ r, g, b }) => [r, g, b, 1])
  return `; FBX 7.4.0 project file
FBXHeaderExtension:  {
	FBXVersion: 7400
}
GlobalSettings:  {
	Properties70:  {
		P: "UpAxis", "int", "Integer", "",2
		P: "UpAxisSign", "int", "Integer", "",1
	}
}
Objects:  {
	Geometry: 1, "Geometry::${name}", "Mesh" {
		Vertices: ${formatArray(positions)}
		PolygonVertexIndex: ${formatArray(polygonIndicesOf(surfaces))}
${formatVertexLayer('LayerElementNormal', 'Normals', normals)}
${formatVertexLayer('LayerElementColor', 'Colors', colorValues)}
	}
	Model: 2, "Model::${name}", "Mesh" {
	}
	Material: 3, "Material::${name}", "" {
		ShadingModel: "phong"
		Properties70:  {
			P: "DiffuseColor", "Color", "", "A",1,1,1
			P: "SpecularColor", "Color", "", "A",0,0,0
		}
	}
}
Connections:  {
	C: "OO",2,0
	C: "OO",1,2
	C: "OO",3,2
}
`
}

/** Returns the vertex indices of all triangles. The last index of each polygon is stored as its bitwise complement. */
function polygonIndicesOf(surfaces: readonly Surface[]): number[] {
  const indices: number[] = []
  let firstVertex = 0
  for (const { corners, triangles } of surfaces) {
    for (const [a, b, c] of triangles) indices.push(firstVertex + a, firstVertex + b, ~(firstVertex + c))
    firstVertex += corners.length
  }
  return indices
}

function formatArray(numbers: readonly number[]): string {
  const roundedNumbers = numbers.map(number => Number(number.toFixed(4)))
  return `*${numbers.length} {
			a: ${roundedNumbers.join(',')}
		}`
}

/** Formats values that belong to the vertices, such as normals and colours. */
function formatVertexLayer(layerType: string, field: string, values: readonly number[]): string {
  return `		${layerType}: 0 {
			MappingInformationType: "ByVertice"
			ReferenceInformationType: "Direct"
			${field}: ${formatArray(values).replaceAll('\n', '\n\t')}
		}`
}
