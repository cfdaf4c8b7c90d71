/**
 * The script `library/overlays.js` for organisations' own pages: dialogs, popups and other overlays, the header's
 * network icons, and the picture viewer.
 */
import '../../account/namespace.ts'
import '../../components/theme.css'
import { newDiv, newSpan } from '../../components/elements.ts'
import {
  openGalleryImageViewer,
  pageGalleryImageViewer,
} from '../../components/forms/pictures/pageGalleryImageViewer.ts'
import { networkStatusHeader } from '../../components/frame/networkStatusHeader.ts'
import { dialog } from '../../components/overlays/dialog.ts'
import { newMessageBox } from '../../components/overlays/messageBox.ts'
import { modal, newModal, newModalInClosestModal } from '../../components/overlays/modal.ts'
import {
  getDefaultModalContainer,
  modalContainer,
  newModalContainer,
} from '../../components/overlays/modalContainer.ts'
import { newPopup, popup } from '../../components/overlays/popup.ts'
import { publish } from '../../core/library/publish.ts'

publish({
  dialog,
  getDefaultModalContainer,
  modal,
  modalContainer,
  networkStatusHeader,
  newDiv,
  newMessageBox,
  newModal,
  newModalContainer,
  newModalInClosestModal,
  newPopup,
  newSpan,
  openGalleryImageViewer,
  pageGalleryImageViewer,
  popup,
})
