/**
 * Types of the records that the data servers return. They only list the fields that screens use. Servers may send more
 * fields, and code that saves a record must send all of them back. Optional fields can be missing or null.
 */

export interface NamedRecord {
  id: number
  name: string
}

/**
 * A place in a tree of sites: the root of the tree (called a navigation), a folder, a building, a floor or a workspace.
 */
export interface NavigationNode extends NamedRecord {
  /** An everyday name, such as "School" for the building "B7". */
  popularName?: string | null | undefined
  /** Folders always have this field, though it may be null. Navigations in the same list don't have it. */
  treeLevel?: number | null | undefined
}

export type Navigation = NavigationNode
export type NavigationFolder = NavigationNode

export interface NavigationFolderInfo extends NavigationNode {
  navigationId?: number | null | undefined
  navigationName?: string | null | undefined
  /** If this is set, the search results show `navigationName` next to the folder. */
  navigationNavigationFolderId?: number | null | undefined
}

/** A position on the map in degrees: `x` is the latitude, `y` the longitude. */
export interface GeoLocation {
  x: number
  y: number
}

export interface Building extends NavigationNode {
  geoLocation?: GeoLocation | null | undefined
}

export interface Floor extends NavigationNode {
  /** The height from this floor's base to its ceiling, in the same unit as `referenceHeight`. */
  height?: number | null | undefined
  /** The height of the floor's base. Floors are sorted by it. */
  referenceHeight?: number | null | undefined
}

export type Workspace = NavigationNode

/** The fields that the `info` operations return for every kind of place, such as buildings and floors. */
export interface AreaInfo {
  id: number
  name: string
  popularName?: string | null | undefined
  grossarea: number
  netarea: number
  numPlacedPersons?: number
}

/** The response to a request for a building's parent node. `value` is null if the building isn't in a folder. */
export interface ParentNodeResponse {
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
  // The lists below are only included if the query asks for them.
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

/** A door or a window in a wall. `x` and `y` are its centre on the wall's line. */
export interface OpeningInfo extends Point {
  typeWidth: number
  typeHeight: number
  /** The height of the lower edge above the floor. */
  typeThreshold?: number | null | undefined
}

export interface DoorInfo extends OpeningInfo {
  /** "NORMAL" for a door with a leaf. */
  typeLayoutType?: string
  /** "LEFT" for a left-hung door, any other value for a right-hung door. */
  typeHangType?: string
  /**
   * The side of the wall to which the door opens: "LEFT" or "RIGHT". Together with `typeHangType`, this also defines at
   * which end the hinges are.
   */
  viewPoint?: string
}

/** A component (furniture or equipment) and its position on a floor. */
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
  /** `transX` and `transY` shift the component's symbol. */
  transX?: number | null | undefined
  transY?: number | null | undefined
  /** The transformation of the type's 3D model: a 4 by 4 matrix as a JSON array of 16 numbers, column by column. */
  typeModel3DMatrix?: string | null | undefined
}

/** A door, a window or a component on a floor. */
export interface AssetInfo {
  entityId: number
  /** "DOOR" or "WINDOW". All other values mean a component. */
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

/**
 * A workspace (usually a room) on a floor, with its outline. It has one colour for each attribute by which the user can
 * colour the floor.
 */
export interface FloorWorkspaceInfo extends AreaInfo {
  /** The position of the workspace's label. */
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
  /** One colour for each of the workspace's service types, separated by commas. */
  extraCleaningServiceTypeColors?: string | null | undefined
}

/** A category, type, status or other value that can be assigned to workspaces. */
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

/** A component: furniture or equipment. */
export interface Component {
  id: number
}

export interface ComponentInfo {
  id: number
  name?: string | null | undefined
  typeId?: number
  typeName: string
  typeGroupName: string
  /** "workspace" if the component is in a workspace, whose id is then in `containerId`. */
  containerType?: string | null | undefined
  containerId?: number | null | undefined
  workspaceId?: number | null | undefined
  workspaceName?: string | null | undefined
  workspacePopularName?: string | null | undefined
  /** Only included if the query has `includeAttributes`. */
  attributes?: Attribute[]
}

/** A type of components with its symbol for drawings and its 3D model. */
export interface ComponentTypeWithGraphics {
  id: number
  /** The polygons of the symbol. */
  graphics?: { style?: string | null | undefined; coords?: Point[] | null | undefined }[] | null | undefined
  model3D?: {
    id: number
    /** "FBX_FILE" is the only type with a model file. */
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
  /** The id of the picture, if the document is one. */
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

/** A task with fields, such as a reported fault. The app only reads the id, and can mark the errand as unread. */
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
  /** Whether the errand's screen has the button "Mark unread". The default is true. */
  useUnreadButton?: boolean | null | undefined
  /** Whether the errand's screen has pictures. The default is true. */
  usePictureButton?: boolean | null | undefined
}

export interface ErrandType {
  id: number
  codeRegistryType?: string | null | undefined
  isInspectionType?: boolean | null | undefined
}

/** The stored value of an errand's field. */
export interface ErrandValue {
  id: number
  /** The value itself. If the field has several values, they are a JSON array. */
  value?: string | null | undefined
  /** The text that is shown instead of the value, and that searches find. */
  searchableValue?: string | null | undefined
}

/** A field on an errand's screen, or in the dialog of one of the errand's flows. */
export interface ErrandField {
  /** Identifies the field within the errand. */
  valueTypeId: number
  /** The kind of field, such as "TEXT" or "SELECT". */
  valueType: string
  label?: string | null | undefined
  /**
   * The labels of the options in `possibleSelectValues`, in the same order. They may be numbers. If the field has no
   * options, this is a text that is shown instead of `label`.
   */
  outputValue?: string | (string | number | null)[] | null | undefined
  /** The values of the options, or a record with each value as a key and its label as the value. */
  possibleSelectValues?: unknown[] | Record<string, string | null> | null | undefined
  /** More settings of the field, as JSON. */
  extras?: string | null | undefined
  /** Whether the field is shown. */
  isValid?: boolean | null | undefined
  isRequired?: boolean | null | undefined
  readonly?: boolean | null | undefined
  /** Replaces `readonly` after the user has chosen a flow of the type "FORCEDEDIT". */
  readonlyOnForcedEdit?: boolean | null | undefined
  readonlyInFinishedPhase?: boolean | null | undefined
  /** Whether the field is read-only in errands whose `origin` is "ERRAND_APPLICATION". */
  readonlyFromRegisterApplication?: boolean | null | undefined
  /** The id of the stored value, if there is one. */
  valueId?: number | null | undefined
  /** Whether the whole errand is loaded again after this field was saved. */
  refreshOnUpdate?: boolean | null | undefined
  /** The ids of other fields, separated by commas. When one of them changes, this field is loaded again. */
  valueTypeDependancies?: string | null | undefined
  /**
   * New error reports can take over values from this errand. This field's value is sent to the server under this key.
   */
  referenceType?: string | null | undefined
}

/** A table in an errand, for example of ordered articles and their prices. */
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

/** A flow: a button on the errand's screen that moves the errand to its next phase. */
export interface PhaseFlowInfo {
  id: number
  label: string
  /** What the button does, such as "DELETE", "FINISH" or "DIALOG". */
  flowActionType: string
  /** Whether the flow is offered in finished errands. */
  forFinishedPhase?: boolean | null | undefined
  /** Only for the action "DIALOG", which opens a dialog: the dialog's header, and the label of its button. */
  flowActionHeader?: string | null | undefined
  flowActionOkButtonLabel?: string | null | undefined
}

/** The errand type and the role for new error reports. Organisations that don't use error reports have no setup. */
export interface ErrorReportSetup {
  errandTypeId: number
  errandTypeName: string
  roleId: number
}

/** An entry of a code registry. In some fields of errands, the user chooses one of these entries. */
export interface CodeRegistryEntry {
  id: number
  code?: string | null | undefined
  name?: string | null | undefined
  name2?: string | null | undefined
  /** The standard code that corresponds to this code. */
  standardCodeRegistry?: { code: string; name: string } | null | undefined
}

export interface Comment {
  id: number
  body?: string | null | undefined
  /** The users who are mentioned in the comment. */
  commentTags?: { fullName: string; email: string; isRead?: boolean }[] | null | undefined
  createdByUsername?: string | null | undefined
  createdByFullName?: string | null | undefined
  updated?: number | string | null | undefined
}
