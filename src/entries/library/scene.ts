/**
 * The script `library/scene.js` for organisations' own pages: 3D scenes of buildings and other models, and functions
 * for scripts that add to these scenes.
 */
import '../../account/namespace.ts'
import '../../components/theme.css'
import '../../scene/namespace.ts'
import { loadFbxLoader } from '../../scene/model/fbx.ts'

// Loads the code for FBX files before the page's own script runs. That script shows its models synchronously, and some
// models contain FBX files.
await loadFbxLoader()
