/** `library/scene.js`: buildings and graph models in three dimensions, and what helps to add to them. */
import '../../account/namespace.ts'
import '../../components/theme.css'
import '../../scene/namespace.ts'
import { fetchFbxLoader } from '../../scene/model/fbx.ts'

// A script sets its models at once, whatever their templates need to be read.
await fetchFbxLoader({ templates: [{ templateType: 'FBX_MODEL' } as never] })
