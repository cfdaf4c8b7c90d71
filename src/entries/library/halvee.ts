/**
 * The script `library/halvee.js` for organisations' own pages: the client of the old token service Halvee, as the
 * global variable `halvee`.
 */
import { halvee } from '../../account/halvee.ts'

Reflect.set(window, 'halvee', halvee)
