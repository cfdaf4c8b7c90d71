/** Runs the flows of errands: the buttons that move an errand to its next phase or delete it. */

import { HttpError } from '../http/responses.ts'
import { currentPhaseOf, type ErrandData, fieldInfos, findValue } from './errandData.ts'
import type { Errand, Field, Flow, Phase } from './records.ts'

/** Returns the phase's flows without the fields that only the server needs. */
export function flowInfos(phase: Phase) {
  return phase.flows.map(({ fields: _fields, nextPhaseId: _nextPhaseId, ...flow }) => flow)
}

/** Runs a flow. Throws an error if a required field is empty, or if the user has to confirm the flow first. */
export function executeFlow(data: ErrandData, errand: Errand, flow: Flow, isConfirmed: boolean) {
  checkRequiredFields(data, errand, flow)
  if (flow.question && !isConfirmed) {
    throw new HttpError(400, 'The user has to confirm the flow.', { errorType: 'UNCONFIRMED', message: flow.question })
  }
  if (flow.flowActionType === 'DELETE') data.errands.remove(errand)
  if (flow.nextPhaseId) errand.currentPhaseTypeId = flow.nextPhaseId
  errand.readByUserInCurrentPhase = true
}

function checkRequiredFields(data: ErrandData, errand: Errand, flow: Flow) {
  const fields = fieldInfos(data, errand, fieldsToCheck(data, errand, flow))
  const emptyField = fields.find(({ isRequired, isValid: isVisible, valueTypeId }) => {
    return isRequired && isVisible && !findValue(data, errand.id, valueTypeId)?.value
  })
  if (!emptyField) return
  throw new HttpError(400, `The field ${emptyField.valueTypeId} is empty.`, {
    errorType: 'MISSING_REQUIRED_VARIABLE_VALUE',
    referenceId: emptyField.valueTypeId,
  })
}

/**
 * Returns the fields that a flow checks for missing values: the fields in its dialog, or the fields of the current
 * phase. Flows of all other types check none.
 */
function fieldsToCheck(data: ErrandData, errand: Errand, { flowActionType, fields = [] }: Flow): Field[] {
  switch (flowActionType) {
    case 'DIALOG':
      return fields
    case 'DIRECT':
    case 'FINISH':
      return currentPhaseOf(data, errand).fields
    default:
      return []
  }
}
