// Stores the cleaning round on the device, and sends the user's changes to the server when there is a network.
import './library/offline.js'
import { user } from './connect.js'

const { cleaningWorkShiftInstance } = $.offlineDataManager.dataSources
const activityListId = cleaningWorkShiftInstance.cleaningActivities.infos.get_CBID

/** Each user has their own data. If several people use the device, nobody sends the changes of somebody else. */
const storageKey = `cleaning ${user.userEmail}`

/**
 * Returns the last response to each operation, and for each activity the change that the server doesn't have yet. If a
 * page calls an operation with different arguments, it must store several responses.
 */
const readData = () => JSON.parse(localStorage.getItem(storageKey)) ?? { responses: {}, changes: {} }

/** Always starts from the stored data, because another tab may have changed them. */
function updateData(update) {
  const data = readData()
  update(data)
  const activities = data.responses[activityListId]
  data.responses[activityListId] = activities?.map(activity => ({ ...activity, ...data.changes[activity.id] }))
  try {
    localStorage.setItem(storageKey, JSON.stringify(data))
  } catch {
    alert('The device has no space left. The latest change is not stored.')
  }
  return data
}

let isSending = false

async function sendChanges(refreshPage) {
  const changes = Object.values(readData().changes)
  $.offline._uploadIsActive = changes.length > 0 && $.offline.isOnline()
  if (isSending || !$.offline._uploadIsActive) return
  isSending = true
  try {
    for (const change of changes) await sendChange(change, refreshPage)
  } finally {
    isSending = false
  }
}

async function sendChange({ activityId, statusId, description }, refreshPage) {
  let isRefused = false
  try {
    await $.dataSourceWrapper($.dataManager.dataSources.cleaningActivity.setStatus, [activityId, statusId, {}])
  } catch ({ status, responseText }) {
    // After all other failures, the change is sent again later.
    isRefused = status >= 400 && status < 500 && ![401, 408, 429].includes(status)
    if (!isRefused) return
    // The change is stored until the user has closed this message.
    alert(`The server has refused a change.\n${description}\n${responseText}`)
  }
  updateData(({ changes }) => {
    const hasNewerChange = changes[activityId]?.statusId !== statusId
    if (!hasNewerChange) delete changes[activityId]
  })
  if (isRefused) await refreshPage()
}

/** Installs the handler. After the server has refused a change, `refreshPage` has to show the server's data again. */
export function installOfflineDataHandler(refreshPage) {
  const sync = () => sendChanges(refreshPage)
  $.offlineDataHandler = {
    sync,
    updateDataByCBID(_operationId, change, onResponse) {
      updateData(({ changes }) => {
        changes[change.activityId] = change
      })
      onResponse(true)
      sync()
    },
    received(operationId, _args, response) {
      const { responses } = updateData(data => {
        data.responses[operationId] = response
      })
      return responses[operationId]
    },
    getDataByCBID: (operationId, _args, onResponse) => onResponse(readData().responses[operationId]),
    getSyncObject: onResponse => onResponse(readData().changes),
    updateCacheByLightSync: onEnd => onEnd(),
    checkUpdateQueue() {},
  }
}
