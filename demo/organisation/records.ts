/** The tables of the organisation: plain rows that point to each other by id. */
import type { FloorPlan } from './plan/floorPlan.ts'
import type { FurnitureType } from './plan/furniture.ts'

export interface Row {
  id: number
  uid: string
}

export interface PlaceRow extends Row {
  name: string
  popularName: string | null
}

/** Where a folder hangs in a navigation's tree. The same folder can hang in several navigations. */
export interface FolderPlace {
  id: number
  navigationId: number
  folderId: number
  parentId: number | null
}

export interface BuildingPlace {
  id: number
  navigationId: number
  buildingId: number
  folderId: number | null
}

export interface Building extends PlaceRow {
  /** x is the latitude and y the longitude, in degrees. */
  geoLocation: { x: number; y: number } | null
}

export interface Floor extends PlaceRow {
  buildingId: number
  height: number
  referenceHeight: number
}

/** How workspaces are classified: the server's resource for the values, and the stem of the workspace's own fields. */
export const classifications = {
  workspacetype: 'type',
  workspacestatus: 'status',
  workspacerentalstatus: 'rentalStatus',
  workspacechargecode: 'chargeCode',
  workspacequalitycode: 'qualityCode',
  workspaceusagelevel: 'usageLevel',
  workspacecleaningtype: 'cleaningType',
  workspacecleaningfrequency: 'cleaningFrequency',
  workspacecleaningqualitytype: 'cleaningQualityType',
} as const

export type Classification = keyof typeof classifications

export interface ClassificationValue extends Row {
  name: string
  color: string
  /** Workspace types belong to a category. */
  categoryId?: number
}

export type ClassificationIds = { [K in (typeof classifications)[Classification] as `${K}Id`]: number | null }

export interface Workspace extends PlaceRow, ClassificationIds {
  floorId: number
  /** The workspace's room, by its place in the floor's plan. */
  room: number
  grossarea: number | null
  netarea: number | null
  ownerId: number | null
  organisationIds: number[]
  extraCleaningServiceTypeIds: number[]
}

/** A door or a window: the wall of the floor's plan that holds it, and its place among that wall's. */
export interface OpeningRow {
  id: number
  floorId: number
  wall: number
  opening: number
}

export interface ComponentType extends Row {
  name: FurnitureType
  groupName: string
}

/** How a component lies on its place where it isn't simply turned: stretched, mirrored, or held aside of its middle. */
export interface Placing {
  scaleX: number
  scaleY: number
  flipX: boolean
  flipY: boolean
  transX: number
  transY: number
}

export interface Component extends Row {
  name: string | null
  typeId: number
  floorId: number
  /** Absent for what stands free on the floor. */
  workspaceId: number | null
  /** The piece in the floor's plan, by its place in the list. */
  furniture: number
  placing?: Partial<Placing>
  organisationId: number | null
  attributes: { name: string; value: string }[]
}

/** A sign over a piece of furniture that people look for. */
export interface PointerRow {
  id: number
  floorId: number
  componentId: number
}

export interface Department extends Row {
  code: string
  name: string
  parentId: number | null
}

export interface Person extends Row {
  firstname: string | null
  middlename: string | null
  lastname: string | null
  telephone?: string | null
  extension?: string | number | null
  email?: string | null
  category?: string | null
  type?: string | null
  activity?: string | null
  organisationId: number | null
  workspaceIds: number[]
  componentIds: number[]
}

export interface DocumentFile extends Row {
  name: string
  description: string | null
  /** The size of a picture; a file without one is a document. */
  width?: number
  height?: number
  /** The path of the entity that the file was uploaded to. */
  owner?: string
}

/** What the gallery knows about a picture among the document files. */
export interface GalleryImage extends Row {
  name: string
  description: string | null
  documentFileId: number
  tags: string[]
}

export interface Organisation {
  navigations: PlaceRow[]
  folders: PlaceRow[]
  folderPlaces: FolderPlace[]
  buildings: Building[]
  buildingPlaces: BuildingPlace[]
  floors: Floor[]
  /** By the floor's id. */
  plans: Map<number, FloorPlan>
  workspaces: Workspace[]
  doors: OpeningRow[]
  windows: OpeningRow[]
  workspaceCategories: ClassificationValue[]
  classifications: Record<Classification, ClassificationValue[]>
  extraCleaningServiceTypes: ClassificationValue[]
  componentTypes: ComponentType[]
  components: Component[]
  pointers: PointerRow[]
  organisations: Department[]
  persons: Person[]
  documentFiles: DocumentFile[]
  galleryImages: GalleryImage[]
}
