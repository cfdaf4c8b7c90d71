/** Publishes pages, bars, lists and texts on `$`, where organisations' scripts find them. */
import { publish } from '../core/library/publish.ts'
import { emptyElement, removeElement } from './elements.ts'
import { input } from './forms/input.ts'
import { paddingBox } from './forms/paddingBox.ts'
import { activatePage, activatePageAsync, activePage, pageSignalLoading } from './frame/activatePage.ts'
import { getScriptedLabelValue, loadPageContainer, loadReferencedVariables } from './frame/loadPageContainer.ts'
import { navBar, navBarItem } from './frame/navBar.ts'
import { page, pageContent } from './frame/page.ts'
import { pageContainer } from './frame/pageContainer.ts'
import { pageFooter, pageHeader, pageHeaderButton } from './frame/pageHeader.ts'
import { tabBar, tabBarItem } from './frame/tabBar.ts'
import { transitions } from './frame/transitions.ts'
import {
  createDescriptionText,
  createGridViewItem,
  createIndexedText,
  createLabeledText,
  createOrganisationDescription,
  createSimpleText,
} from './lists/factories.ts'
import { gridView, gridViewHeader } from './lists/gridView.ts'
import { gridViewBlock, gridViewBlockHeader } from './lists/gridViewBlock.ts'
import { gridViewItem } from './lists/gridViewItem.ts'
import { descriptionText, labeledText, simpleText } from './lists/texts.ts'

publish({
  activatePage,
  activatePageAsync,
  activePage,
  createDescriptionText,
  createGridViewItem,
  createIndexedText,
  createLabeledText,
  createOrganisationDescription,
  createSimpleText,
  descriptionText,
  emptyElement,
  getScriptedLabelValue,
  gridView,
  gridViewBlock,
  gridViewBlockHeader,
  gridViewHeader,
  gridViewItem,
  input,
  labeledText,
  loadPageContainer,
  loadReferencedVariables,
  navBar,
  navBarItem,
  page,
  pageContainer,
  pageContent,
  pageFooter,
  pageHeader,
  pageHeaderButton,
  pageSignalLoading,
  paddingBox,
  removeElement,
  simpleText,
  tabBar,
  tabBarItem,
  transitions,
})
