// Shows a cleaning round. Users can change the status of each room, with or without a network.
import './library/forms.js'
import './library/offline.js'
import './connect.js'
import { installOfflineDataHandler } from './offlineDataHandler.js'

const shiftId = 1
const { cleaningActivity, cleaningWorkShiftInstance } = $.offlineDataManager.dataSources
const activityList = document.getElementById('activities')

/** Reads from the server or, if there is no network, from the device. */
async function read(operation) {
  try {
    return await $.dataSourceWrapper(operation, [shiftId, {}])
  } catch {
    // The browser hasn't noticed that the network is gone. From now on, the handler responds.
    $.offline.forceOffline()
    return $.dataSourceWrapper(operation, [shiftId, {}])
  }
}

async function showActivities() {
  const statuses = await read(cleaningWorkShiftInstance.cleaningActivityStatus.get)
  const activities = await read(cleaningWorkShiftInstance.cleaningActivities.infos.get)
  $.emptyElement(activityList)
  if (statuses && activities) for (const activity of activities) addActivity(activity, statuses)
  else activityList.append('The cleaning round could not be loaded.')
}

function addActivity({ id, workspaceName, statusId }, statuses) {
  const setStatus = status =>
    cleaningActivity.setStatus(id, status.id, { description: `${workspaceName}: ${status.name}` })
  $.newInputRadiobuttonGroup(activityList, {
    label: workspaceName,
    name: `activity${id}`,
    inline: true,
    buttons: statuses.map(status => ({ label: status.name, value: status.id, onChange: () => setStatus(status) })),
    value: select => select(statusId),
  })
}

document.body.hidden = false
$.loadPageContainer()
$.activatePage('cleaning')
installOfflineDataHandler(showActivities)
await showActivities()
// Also starts to send the changes. If one was sent while the list was being loaded, the list could show its old status.
$.offline.init()
