/** The organisation's data as tables: rows that refer to each other by their ids. The servers return these fields. */

import type { FloorPlan } from './plan/floorPlan.ts'
import type { FurnitureType } from './plan/furniture.ts'

/** "small" is for trying the app, "large" for measuring its performance. */
export type OrganisationSize = 'small' | 'large'

export interface Row {
  id: number
  uid: string
}

export interface NamedRow extends Row {
  name: string
  popularName: string | null
}

/** The position of a folder in a navigation's tree. The same folder can be in several navigations. */
export interface FolderPlacement {
  id: number
  navigationId: number
  folderId: number
  /** The folder that contains this one, or null at the top of the tree. */
  parentId: number | null
}

/** The position of a building in a navigation's tree. */
export interface BuildingPlacement {
  id: number
  navigationId: number
  buildingId: number
  /** The folder that contains the building, or null at the top of the tree. */
  folderId: number | null
}

export interface Building extends NamedRow {
  /** The position in degrees: x is the latitude, and y the longitude. */
  geoLocation: { x: number; y: number } | null
}

export interface Floor extends NamedRow {
  buildingId: number
  height: number
  referenceHeight: number
}

/**
 * The classifications of workspaces. The keys are the names of the server's resources. The values are the prefixes of
 * the fields in a workspace: `statusId` contains the id of a `workspacestatus`.
 */
export const classificationPrefixes = {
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

export type Classification = keyof typeof classificationPrefixes

export const allClassifications = Object.keys(classificationPrefixes) as Classification[]

/** Returns the name of a workspace's field for this classification, such as `statusId`. */
export const idFieldOf = (classification: Classification) => `${classificationPrefixes[classification]}Id` as const

export type ClassificationIds = Record<ReturnType<typeof idFieldOf>, number | null>

export interface ClassificationValue extends Row {
  name: string
  color: string
  /** The category that a workspace type belongs to. Other values have no category. */
  categoryId?: number
}

export interface Workspace extends NamedRow, ClassificationIds {
  floorId: number
  /** The index of the workspace's room in the floor plan. */
  room: number
  grossarea: number | null
  netarea: number | null
  ownerId: number | null
  organisationIds: number[]
  extraCleaningServiceTypeIds: number[]
}

/** A door or a window. The floor plan contains its position and size. */
export interface OpeningRow {
  id: number
  floorId: number
  /** The index of the wall in the floor plan. */
  wall: number
  /** The index among the doors or windows of that wall. */
  opening: number
}

export interface ComponentType extends Row {
  name: FurnitureType
  groupName: string
}

/** How the symbol of a component is scaled, mirrored and moved before it is rotated. */
export interface SymbolTransform {
  scaleX: number
  scaleY: number
  flipX: boolean
  flipY: boolean
  transX: number
  transY: number
}

/** A piece of furniture or equipment. */
export interface Component extends Row {
  name: string | null
  typeId: number
  floorId: number
  /** The workspace that the component is in, or null if it isn't in a workspace. */
  workspaceId: number | null
  /** The index of the piece of furniture in the floor plan. */
  furniture: number
  placing?: Partial<SymbolTransform>
  organisationId: number | null
  attributes: { name: string; value: string }[]
}

/** A sign above a component, which helps users to find it. */
export interface PointerRow {
  id: number
  floorId: number
  componentId: number
}

/** A department of the organisation, or a tenant. The server calls both "organisations". */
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
  /** The size of an image in pixels. Other documents have no width and height. */
  width?: number
  height?: number
  /** The entity that the file was uploaded to, such as "building/1". */
  owner?: string
}

/** The gallery's record of an image. The image itself is a document file. */
export interface GalleryImage extends Row {
  name: string
  description: string | null
  documentFileId: number
  tags: string[]
}

export interface Organisation {
  navigations: NamedRow[]
  folders: NamedRow[]
  folderPlacements: FolderPlacement[]
  buildings: Building[]
  buildingPlacements: BuildingPlacement[]
  floors: Floor[]
  /** The floor plans by the ids of their floors. */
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
