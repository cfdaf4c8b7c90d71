/** The app's English texts. Translations must have the same keys. Importing this file registers the texts. */
import { loadAppTexts, messagesAll } from '../../core/locale.ts'

const roomvio = {
  defs: {
    mainMenuButtons: { user: { buttonName: 'user' } },
    navBarButtons: { map: 'Map', information: 'Information', search: 'Search', scan: 'Scan', user: 'User' },
    /** Shown instead of a missing value. */
    common: { unsetLabel: '(unset)' },
  },
  pages: {
    component: {
      generalHeader: 'General',
      placedInDetailHeader: 'Placed in ({0})',
      placedOrganisationsDetailHeader: 'Placed organisations ({0})',
      placedPersonsDetailHeader: 'Placed persons ({0})',
      attributesDetailHeader: 'Attributes ({0})',
      noOrganisationsFoundMessage: '(No placed organisations found)',
      noPersonsFoundMessage: '(No placed persons found)',
      placedInLoadingHeader: 'Placed In (1)',
      placedOrganisationsLoadingHeader: 'Placed organisations (...)',
      placedPersonsLoadingHeader: 'Persons (...)',
      placedAttributesLoadingHeader: 'Attributes (...)',
      typeNameHeader: 'Type Name:',
      typeGroupNameHeader: 'Type Group Name:',
    },
    organisation: {
      generalHeader: 'General',
      /** The first placeholder is the name of a block, and the second one is the number of its items. */
      countingDetailHeader: '{0} ({1})',
      childrenDetailHeader: 'Child organisations',
      personsDetailHeader: 'Persons',
      owningWorkspacesDetailHeader: 'Owning workspaces',
      placedInWorkspacesDetailHeader: 'Placed in workspaces',
      noChildOrganisationsDefinedMessage: '(No child organisations defined)',
      noPersonsDefinedMessage: '(No persons defined)',
      notOwningWorkspaceMessage: '(Not owning any workspace)',
      notPlacedInWorkspaceMessage: '(Not placed in any workspace)',
      unsetLabel: '(Unset)',
      codeLabel: 'Code:',
      nameLabel: 'Name:',
      parentLabel: 'Parent:',
      childrenLoadingHeader: 'Children (...)',
      personsLoadingHeader: 'Persons (...)',
      owningWorkspacesLoadingHeader: 'Owning workspaces (...)',
      placedInWorkspacesLoadingHeader: 'Placed in workspaces (...)',
    },
    person: {
      generalHeader: 'General',
      placedInLoadingHeader: 'Placed in (...)',
      componentsLoadingHeader: 'Components (...)',
      placedInDetailHeader: 'Placed in ({0})',
      personComponentsDetailHeader: 'Components ({0})',
      notPlacedInWorkspaceMessage: '(Not placed in any workspace)',
      notConnectedToComponentsMessage: '(Not connected to any components)',
      idLabel: 'Id:',
      firstnameLabel: 'Firstname:',
      lastnameLabel: 'Lastname:',
      middlenameLabel: 'Middlename:',
      telephoneLabel: 'Telephone:',
      extensionLabel: 'Extension:',
      emailLabel: 'E-mail:',
      categoryLabel: 'Category:',
      typeLabel: 'Type:',
      activityLabel: 'Activity:',
      organisationLabel: 'Organisation:',
    },
    search: {
      placeHolderLabel: 'What do you want to find?',
      countingDetailHeader: '{0} ({1})',
      navigationFolderHeader: 'Navigation folders',
      buildingsHeader: 'Buildings',
      floorsHeader: 'Floors',
      workspacesHeader: 'Workspaces',
      personsHeader: 'Persons',
      organisationsHeader: 'Organisations',
      componentsHeader: 'Components',
      noResultLabel: '(Nothing matched the specified search value. Please try again...)',
      searchResultLabel: 'Search result ({0})',
    },
    selection: {
      unsetLabel: '(unset)',
      workspaceTypePageHeader: 'Select workspace type',
      workspaceStatusPageHeader: 'Select workspace status',
      workspaceRentalStatusPageHeader: 'Select workspace rental status',
      workspaceChargeCodePageHeader: 'Select workspace charge code',
      workspaceQualityCodePageHeader: 'Select workspace quality code',
      workspaceUsagePageHeader: 'Select workspace usage',
    },
    map: { pageHeaderLoadingLabel: 'location' },
    information: {
      generalHeader: 'General',
      extraCleaningServiceHeader: 'Extra cleaning services',
      personsHeader: 'Persons',
      organisationsHeader: 'Organisations',
      componentsHeader: 'Components',
      personBlockHeader: 'Persons ({0})',
      componentBlockHeader: 'Components ({0})',
      personsLoadingHeader: 'Persons (...)',
      componentsLoadingHeader: 'Components (...)',
      idLabel: 'Id:',
      nameLabel: 'Name:',
      grossareaLabel: 'Grossarea:',
      netareaLabel: 'Netarea:',
      showAllLabel: '(Show all)',
    },
    errorReport: {
      electricHeader: 'Electric',
      plumbingHeader: 'Plumbing',
      interiorHeader: 'Interior',
      exteriorHeader: 'Exterior',
      otherHeader: 'Other',
      loadingHeader: '. . .',
    },
    floor: {
      pageHeaderLoadingLabel: 'Floor',
      /** The first placeholder is the name of the building, and the second one is the name of the floor. */
      pageHeaderLabel: '{0} {1}',
      floorTabLabel: 'Floor view',
      workspaceTabLabel: 'List view',
      noWorkspaceMessageText: '(None)',
    },
    user: { pageHeaderLabel: 'User', logoutButtonLabel: 'Logout' },
  },
}

declare module '../../core/locale.ts' {
  interface AppMessages {
    roomvio: typeof roomvio
  }
}

messagesAll.en = { roomvio }
loadAppTexts()
