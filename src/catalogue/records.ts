/**
 * The records that the servers answer, with the fields that matter to a screen, also to those that are still to come. A
 * server may send more, and whoever stores a record sends it back whole.
 */
export interface NamedRecord {
  id: number
  name: string
}

/** What people find in the tree of a navigation: folders, buildings, floors and workspaces. */
export interface NavigationNode extends NamedRecord {
  /** The name that people use, where it is another one. */
  popularName?: string | null | undefined
  /** Folders have one, a navigation has none: that is how mixed lists tell them apart. */
  treeLevel?: number | null | undefined
}

export type Navigation = NavigationNode
export type NavigationFolder = NavigationNode

export interface NavigationFolderInfo extends NavigationNode {
  navigationId?: number | null | undefined
  navigationName?: string | null | undefined
  /** Set when the folder lies below another navigation than the organisation's first. */
  navigationNavigationFolderId?: number | null | undefined
}

/** A place on the map: `x` is the latitude, `y` the longitude, in degrees. */
export interface GeoLocation {
  x: number
  y: number
}

export interface Building extends NavigationNode {
  geoLocation?: GeoLocation | null | undefined
}

export interface Floor extends NavigationNode {
  /** Storey height; on the same scale as `referenceHeight`, the level of the floor's base. */
  height?: number | null | undefined
  referenceHeight?: number | null | undefined
}

export type Workspace = NavigationNode

/** A navigation, folder, building or floor with its areas. */
export interface AreaInfo {
  id: number
  name: string
  popularName?: string | null | undefined
  grossarea: number
  netarea: number
  numPlacedPersons?: number
}

/** The node directly above a building; null when the building stands at the top of its navigation. */
export interface ParentNode {
  value: NavigationNode | null
}

export interface Point {
  x: number
  y: number
}

export interface Outline {
  coords: Point[]
}

export interface FloorInfo extends AreaInfo {
  buildingId: number
  buildingName: string
  /** The geometry comes only when the query asks for it, and some servers send null for what there is none of. */
  wallInfos?: WallInfo[] | null | undefined
  columnInfos?: { outline?: Outline | null | undefined }[] | null | undefined
  floorComponentInfos?: PlacedComponentInfo[] | null | undefined
  workspaceComponentInfos?: PlacedComponentInfo[] | null | undefined
}

export interface WallInfo {
  startX: number
  startY: number
  endX: number
  endY: number
  typeThickness: number
  doorInfos?: DoorInfo[] | null | undefined
  windowInfos?: OpeningInfo[] | null | undefined
}

/** A door or window: the centre on the wall's line, and the height of its lower edge above the floor. */
export interface OpeningInfo extends Point {
  typeWidth: number
  typeHeight: number
  typeThreshold?: number | null | undefined
}

export interface DoorInfo extends OpeningInfo {
  /** "NORMAL" has a leaf. */
  typeLayoutType?: string
  typeHangType?: string
  viewPoint?: string
}

export interface PlacedComponentInfo extends Point {
  id: number
  typeId: number
  typeName: string
  typeGroupName: string
  /** In degrees. */
  rotation?: number | null | undefined
  scaleX?: number | null | undefined
  scaleY?: number | null | undefined
  flipX?: boolean | null | undefined
  flipY?: boolean | null | undefined
  transX?: number | null | undefined
  transY?: number | null | undefined
  /** A JSON list of 16 numbers, column by column. */
  typeModel3DMatrix?: string | null | undefined
}

/** A door, a window or a component of a floor. */
export interface AssetInfo {
  entityId: number
  /** "DOOR", "WINDOW", or anything else for a component. */
  entityType: string
  typeName: string
}

export interface WorkspaceInfo extends AreaInfo {
  categoryName?: string | null | undefined
  typeId?: number | null | undefined
  typeName?: string | null | undefined
  statusId?: number | null | undefined
  statusName?: string | null | undefined
  rentalStatusId?: number | null | undefined
  rentalStatusName?: string | null | undefined
  chargeCodeId?: number | null | undefined
  chargeCodeName?: string | null | undefined
  qualityCodeId?: number | null | undefined
  qualityCodeName?: string | null | undefined
  usageLevelId?: number | null | undefined
  usageName?: string | null | undefined
  cleaningTypeId?: number | null | undefined
  cleaningTypeName?: string | null | undefined
  cleaningFrequencyId?: number | null | undefined
  cleaningFrequencyName?: string | null | undefined
  cleaningQualityTypeId?: number | null | undefined
  cleaningQualityTypeName?: string | null | undefined
  ownerId?: number | null | undefined
  ownerName?: string | null | undefined
  ownerCode?: string | null | undefined
}

/** A workspace in the list of its floor: where it lies, and its colour for each way of colouring the plan. */
export interface FloorWorkspaceInfo extends AreaInfo {
  /** Where the label stands. */
  utilityCoord?: Point | null | undefined
  outline?: Outline | null | undefined
  outlineHoles?: Outline[] | null | undefined
  categoryColor?: string | null | undefined
  typeColor?: string | null | undefined
  statusColor?: string | null | undefined
  rentalStatusColor?: string | null | undefined
  chargeCodeColor?: string | null | undefined
  qualityCodeColor?: string | null | undefined
  usageLevelColor?: string | null | undefined
  cleaningTypeColor?: string | null | undefined
  cleaningFrequencyColor?: string | null | undefined
  cleaningQualityTypeColor?: string | null | undefined
  /** All colours of the workspace's service types, joined by commas. */
  extraCleaningServiceTypeColors?: string | null | undefined
}

/** A value by which workspaces are classified: a category, a type, a status and the like. */
export interface WorkspaceClassification extends NamedRecord {
  color?: string | null | undefined
}

export interface WorkspaceTypeInfo extends WorkspaceClassification {
  categoryName?: string | null | undefined
}

export interface Attribute {
  name?: string | null | undefined
  value?: string | null | undefined
}

export interface Component {
  id: number
}

export interface ComponentInfo {
  id: number
  name?: string | null | undefined
  typeId?: number
  typeName: string
  typeGroupName: string
  /** "workspace" when the component stands in one. */
  containerType?: string | null | undefined
  containerId?: number | null | undefined
  workspaceId?: number | null | undefined
  workspaceName?: string | null | undefined
  workspacePopularName?: string | null | undefined
  /** Only when the query asks for them. */
  attributes?: Attribute[]
}

export interface ComponentTypeWithGraphics {
  id: number
  graphics?: { style?: string | null | undefined; coords?: Point[] | null | undefined }[] | null | undefined
  model3D?: {
    id: number
    /** Only "FBX_FILE" has a file to load. */
    type: string
    modelFileUploaded?: boolean | string | number | null | undefined
    modelFileName?: string | null | undefined
    modelFileSize?: number | null | undefined
  } | null
}

export interface Person {
  id: number
  firstname?: string | null | undefined
  middlename?: string | null | undefined
  lastname?: string | null | undefined
  telephone?: string | null | undefined
  extension?: string | null | undefined
  email?: string | null | undefined
  category?: string | null | undefined
  type?: string | null | undefined
  activity?: string | null | undefined
}

export interface Organisation extends NamedRecord {
  code?: string | null | undefined
}

export interface DocumentFile {
  id: number
  name: string
  description?: string | null | undefined
  /** Set for pictures. */
  galleryImageFileId?: number | null | undefined
}

export interface GalleryImageFile {
  id: number
  name: string
  description?: string | null | undefined
}

export interface GalleryImageFileTag {
  uniqueType: string
}

/** The app reads nothing of it but the id, and marks it as unread. */
export interface Errand {
  id: number
  readByUserInCurrentPhase?: boolean
}

export interface ErrandDataInfo {
  id: number
  typeId: number
  currentPhaseTypeId: number
  finished?: boolean | null | undefined
  origin?: string | null | undefined
  /** Absent counts as true, as does the next one. */
  useUnreadButton?: boolean | null | undefined
  usePictureButton?: boolean | null | undefined
}

export interface ErrandType {
  id: number
  codeRegistryType?: string | null | undefined
  isInspectionType?: boolean | null | undefined
}

export interface ErrandValue {
  id: number
  /** What is stored; a multiple choice is a JSON list. */
  value?: string | null | undefined
  /** What is shown and searched. */
  searchableValue?: string | null | undefined
}

/** One visible field of an errand's phase, or of the dialog of a phase's flow. */
export interface ErrandField {
  valueTypeId: number
  valueType: string
  label?: string | null | undefined
  /** The texts of choices may be numbers, as the choices are. */
  outputValue?: string | (string | number | null)[] | null | undefined
  possibleSelectValues?: unknown[] | Record<string, string | null> | null | undefined
  /** Further settings as JSON. */
  extras?: string | null | undefined
  isValid?: boolean | null | undefined
  isRequired?: boolean | null | undefined
  readonly?: boolean | null | undefined
  readonlyOnForcedEdit?: boolean | null | undefined
  readonlyInFinishedPhase?: boolean | null | undefined
  readonlyFromRegisterApplication?: boolean | null | undefined
  valueId?: number | null | undefined
  refreshOnUpdate?: boolean | null | undefined
  /** Ids of value types, joined by commas. */
  valueTypeDependancies?: string | null | undefined
  referenceType?: string | null | undefined
}

export interface ArticleTable {
  id: number
  headerValues: string[]
  /** The headers of the columns that the app shows. */
  headerValuesInApp: string[]
  cells: ArticleCell[]
  displayAddRowButton?: boolean | null | undefined
  displayAddRowButtonInMobileApplication?: boolean | null | undefined
  displayDeleteButtonInMobileApplication?: boolean | null | undefined
  sortAscending?: boolean | null | undefined
  displaySummary?: boolean | null | undefined
  /** The entries of the summary as JSON. */
  summary?: string | null | undefined
}

export interface ArticleCell extends ErrandField {
  rowIndex: number
  columnIndex: number
  errandValue: Partial<ErrandValue>
  disableDeleteButton?: boolean | null | undefined
}

export interface ErrandDocument {
  documentFileId: number
  name?: string | null | undefined
}

/** A way on from an errand's phase: the errand screen shows a button for each. */
export interface PhaseFlowInfo {
  id: number
  label: string
  flowActionType: string
  forFinishedPhase?: boolean | null | undefined
  flowActionHeader?: string | null | undefined
  flowActionOkButtonLabel?: string | null | undefined
}

/** How the organisation takes in error reports; it answers nothing when it takes none. */
export interface ErrorReportSetup {
  errandTypeId: number
  errandTypeName: string
  roleId: number
}

export interface CodeRegistryEntry {
  id: number
  code?: string | null | undefined
  name?: string | null | undefined
  name2?: string | null | undefined
  standardCodeRegistry?: { code: string; name: string } | null | undefined
}

export interface Comment {
  id: number
  body?: string | null | undefined
  commentTags?: { fullName: string; email: string; isRead?: boolean }[] | null | undefined
  createdByUsername?: string | null | undefined
  createdByFullName?: string | null | undefined
  updated?: number | string | null | undefined
}
