/** Writes surfaces as an FBX file in its text form, with z upwards: one mesh that carries its colours. */
import { colorOf } from './graphModel.ts'
import type { Surface } from './surfaces.ts'

/** `unit` is how many of the file's lengths make a metre. */
export function fbx(name: string, surfaces: readonly Surface[], unit: number): string {
  const corners = surfaces.flatMap(surface => surface.corners)
  const colors = surfaces.flatMap(({ color, corners }) => corners.map(() => colorOf(color)))
  let first = 0
  const polygons = surfaces.flatMap(surface => {
    const start = first
    first += surface.corners.length
    // the last corner of a polygon is written as its complement
    return surface.triangles.flatMap(([a, b, c]) => [start + a, start + b, ~(start + c)])
  })
  const numbers = (list: readonly number[]) => `*${list.length} {
			a: ${list.map(number => Number(number.toFixed(4))).join(',')}
		}`
  const perCorner = (kind: string, field: string, list: readonly number[]) => `		${kind}: 0 {
			MappingInformationType: "ByVertice"
			ReferenceInformationType: "Direct"
			${field}: ${numbers(list).replaceAll('\n', '\n\t')}
		}`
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
		Vertices: ${numbers(corners.flatMap(({ at }) => [at.x * unit, at.y * unit, at.z * unit]))}
		PolygonVertexIndex: ${numbers(polygons)}
${perCorner(
  'LayerElementNormal',
  'Normals',
  corners.flatMap(({ normal }) => [normal.x, normal.y, normal.z]),
)}
${perCorner(
  'LayerElementColor',
  'Colors',
  colors.flatMap(({ r, g, b }) => [r, g, b, 1]),
)}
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
