/**
 * The script `library/forms.js` for organisations' own pages: fields, buttons, tables and other components for forms.
 */
import '../../account/namespace.ts'
import '../../components/theme.css'
import { button, newButton, newButtonPrepend } from '../../components/forms/button.ts'
import { buttonGroup, newButtonGroup } from '../../components/forms/buttonGroup.ts'
import { card, newCard } from '../../components/forms/card.ts'
import { commentBox, newCommentBox } from '../../components/forms/comments/commentBox.ts'
import { counterCheck, newCounterCheck } from '../../components/forms/counterCheck.ts'
import { dataTable, newDataTable } from '../../components/forms/dataTable.ts'
import { editableDiv, newEditableDiv } from '../../components/forms/editableDiv.ts'
import { header, newHeader1, newHeader2, newHeader3 } from '../../components/forms/header.ts'
import { inputBoolean, newInputBoolean } from '../../components/forms/inputBoolean.ts'
import { inputDate, newInputDate } from '../../components/forms/inputDate.ts'
import { inputNumber, newInputNumber } from '../../components/forms/inputNumber.ts'
import { inputRadiobutton, newInputRadiobutton } from '../../components/forms/inputRadiobutton.ts'
import { inputRadiobuttonGroup, newInputRadiobuttonGroup } from '../../components/forms/inputRadiobuttonGroup.ts'
import { inputSelect, newInputSelect } from '../../components/forms/inputSelect.ts'
import { inputText, newInputText } from '../../components/forms/inputText.ts'
import { inputTextArea, newInputTextArea } from '../../components/forms/inputTextArea.ts'
import { label, newLabel, newLabelAfter, newLabelBefore } from '../../components/forms/label.ts'
import { newMentionMenu } from '../../components/forms/mentionMenu.ts'
import { pictureSelect } from '../../components/forms/pictures/pictureSelect.ts'
import { newSearchBox, searchBox } from '../../components/forms/searchBox.ts'
import { newSlider, slider } from '../../components/forms/slider.ts'
import { newTableLayout, tableLayout } from '../../components/forms/tableLayout.ts'
import { newTimerCheck, timerCheck } from '../../components/forms/timerCheck.ts'
import { newWeekPicker, weekPicker } from '../../components/forms/weekPicker.ts'
import { loadingAnimation, newLoadingAnimation } from '../../components/frame/loadingAnimation.ts'
import { publish } from '../../core/library/publish.ts'

publish({
  button,
  buttonGroup,
  card,
  commentBox,
  counterCheck,
  dataTable,
  editableDiv,
  header,
  inputBoolean,
  inputDate,
  inputNumber,
  inputRadiobutton,
  inputRadiobuttonGroup,
  inputSelect,
  inputText,
  inputTextArea,
  label,
  loadingAnimation,
  newButton,
  newButtonGroup,
  newButtonPrepend,
  newCard,
  newCommentBox,
  newCounterCheck,
  newDataTable,
  newEditableDiv,
  newHeader1,
  newHeader2,
  newHeader3,
  newInputBoolean,
  newInputDate,
  newInputNumber,
  newInputRadiobutton,
  newInputRadiobuttonGroup,
  newInputSelect,
  newInputText,
  newInputTextArea,
  newLabel,
  newLabelAfter,
  newLabelBefore,
  newLoadingAnimation,
  newMentionMenu,
  newSearchBox,
  newSlider,
  newTableLayout,
  newTimerCheck,
  newWeekPicker,
  pictureSelect,
  searchBox,
  slider,
  tableLayout,
  timerCheck,
  weekPicker,
})
