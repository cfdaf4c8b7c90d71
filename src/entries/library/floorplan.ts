/**
 * The script `library/floorplan.js` for organisations' own pages: the drawing of a floor, with its buttons and info
 * box.
 */
import '../../account/namespace.ts'
import '../../components/theme.css'
import '../../floorplan/namespace.ts'
import '../../floorplan/plan/namespace.ts'
