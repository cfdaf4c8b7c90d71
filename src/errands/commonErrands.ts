/**
 * The controller of a screen that shows an errand. It stores the elements for the fields, documents, pictures and
 * buttons, and has the functions that fill these elements.
 */

import type { ErrandField } from '../catalogue/records.ts'
import { initDocuments } from './errandDocuments.ts'
import { initPictureButton } from './errandPictures.ts'
import { defaultUrls, type ErrandUrls } from './errandUrls.ts'
import { initButtons } from './initButtons.ts'
import { loadErrandValues } from './loadErrandValues.ts'

type Container = HTMLElement | null | undefined

export class CommonErrands {
  /** The errand's card. It contains the fields, and its attribute `data-errandid` is the errand's id. */
  $errandContent: Container
  $documentContent: Container
  $pictureButtonsContent: Container
  $buttonsContent: Container
  /** The fields that were passed to `loadErrandValues` in its last call. */
  errandTypeVisibleValueTypeOfPhaseTypeDataInfos: readonly ErrandField[] | undefined
  urls: ErrandUrls = defaultUrls()

  constructor(errandContent?: Container, documentContent?: Container, pictureButtonsContent?: Container) {
    this.$errandContent = errandContent
    this.$documentContent = documentContent
    this.$pictureButtonsContent = pictureButtonsContent
  }

  getErrandContent = () => this.$errandContent
  getDocumentContent = () => this.$documentContent
  getPictureButtonsContent = () => this.$pictureButtonsContent
  getButtonsContent = () => this.$buttonsContent
  getErrandTypeVisibleValueTypeOfPhaseTypeDataInfos = () => this.errandTypeVisibleValueTypeOfPhaseTypeDataInfos
  getUrls = () => this.urls

  setErrandContent(errandContent: Container): this {
    this.$errandContent = errandContent
    return this
  }
  setDocumentContent(documentContent: Container): this {
    this.$documentContent = documentContent
    return this
  }
  setPictureButtonsContent(pictureButtonsContent: Container): this {
    this.$pictureButtonsContent = pictureButtonsContent
    return this
  }
  setButtonsContent(buttonsContent: Container): this {
    this.$buttonsContent = buttonsContent
    return this
  }
  setErrandTypeVisibleValueTypeOfPhaseTypeDataInfos(dataInfos: readonly ErrandField[]): this {
    this.errandTypeVisibleValueTypeOfPhaseTypeDataInfos = dataInfos
    return this
  }
  setUrls(urls: ErrandUrls): this {
    this.urls = urls
    return this
  }

  loadErrandValues = loadErrandValues
  initButtons = initButtons
  initDocuments = initDocuments
  initPictureButton = initPictureButton
}
