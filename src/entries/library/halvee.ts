/** `library/halvee.js`: the client of the retired token service, as the global `halvee`. */
import { halvee } from '../../account/halvee.ts'

Reflect.set(window, 'halvee', halvee)
