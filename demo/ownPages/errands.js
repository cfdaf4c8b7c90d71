// Shows a list of errands. Users can open an errand, edit it, and see its comments and pictures.
import './library/forms.js'
import './library/overlays.js'
import './library/errands.js'
import './connect.js'

const { dataSources } = $.dataManager
const errandList = document.getElementById('errandList')
const errandGrid = document.getElementById('errandGrid')
const errandTemplate = document.getElementById('errandTemplate')
const comments = document.getElementById('comments')

const openList = () => $.activatePage('errands')

/** The number of the latest load of the list or an errand. The responses to all earlier ones are ignored. */
let latestLoad = 0

async function loadList() {
  const load = ++latestLoad
  const items = await $.dataSourceWrapper(dataSources.errands.dataInfos.get, [{}]).then(
    errands => errands.map(createListItem),
    () => ['The errands could not be loaded.'],
  )
  if (load === latestLoad) $.gridViewBlock(errandList, 'getItemsContainer').replaceChildren(...items)
}

function createListItem({ id, name, typeName }) {
  const item = $.createGridViewItem('link')
  $.gridViewItem(item, 'setValue', $.createSimpleText(name, 'text', typeName))
  item.addEventListener('click', () => openErrand(id))
  return item
}

function openErrand(id) {
  $.emptyElement(errandGrid)
  errandGrid.append('Loading …')
  $.activatePage('pageErrand')
  loadErrand(id)
}

/** Loads an errand, and shows it when it is complete. Until then, users can continue with the one that is shown. */
async function loadErrand(id, unlocksFields = false) {
  const load = ++latestLoad
  const screen = document.importNode(errandTemplate.content, true).firstElementChild
  const [card, buttons, documents] = screen.children
  card.dataset.errandid = id

  const show = content => {
    if (load !== latestLoad) return
    // Unlike `replaceChildren`, this also saves what the user is typing.
    $.emptyElement(errandGrid)
    errandGrid.append(content)
  }
  const showFailure = () => show('The errand could not be loaded.')

  // The button "Edit locked fields" sets the record `forced_edit` and calls `reload()`. After a flow, the library calls
  // `reload(true)`, and the fields are locked again.
  $.putRecord(buttons, 'forced_edit', unlocksFields)
  const reload = isAfterFlow => loadErrand(id, !isAfterFlow && $.getRecord(buttons, 'forced_edit'))

  try {
    const controller = new $.CommonErrands(card, documents)
    const errand = await $.errandDataUtils.getErrandInfo(card)
    const getFields = dataSources.errandType.errandTypeVisibleValueTypeOfPhaseType.dataInfos.get
    const query = {
      errandId: id,
      errandRoleId: card.dataset.errandroleid,
      forMobileApplication: true,
      lang: $.languageCode,
      orderAsc: true,
      orderBy: 'rowIndex,columnIndex',
    }
    const fields = await $.dataSourceWrapper(getFields, [errand.typeId, errand.currentPhaseTypeId, query])
    controller.initDocuments(errand, documents)
    await new Promise(onLoaded => controller.initButtons(buttons, {}, errand, openList, reload, onLoaded))
    controller.loadErrandValues(errand, fields, null, unlocksFields, reload, () => show(screen), showFailure)
  } catch (failure) {
    console.error(failure)
    showFailure()
  }
}

// The button "Comments" calls `init` and then opens the page "pageComments".
$.registerComponent({
  name: 'pageComments',
  methods: {
    init(entityType, entityId) {
      $.emptyElement(comments)
      $.newCommentBox(comments, { entityType, entityId })
    },
  },
})

document.addEventListener('pageActivated', ({ detail }) => {
  if (detail.pageName === 'errands') loadList()
})
document.body.hidden = false
$.loadPageContainer()
openList()
