/**
 * The types of the functions that send requests to the data servers, such as `building.floors.get`. They are derived
 * from the declarations in `sections/`.
 */

import type { ArgumentName, Operation, Parameter, ParameterList, Path, Returns } from './declare.ts'
import type { RequestEvents } from './requestEvents.ts'
import type { errandResources, resources } from './sections/index.ts'
import type { FrameworkVersion, ResolvedForVersion } from './versions.ts'

/**
 * The operations that the data servers have for a framework version. The type has the structure of the server's
 * resource tree.
 */
export type Catalogue<V extends FrameworkVersion> = CatalogueNode<typeof resources & typeof errandResources, '', V>

type CatalogueNode<Resource, ParentPath extends string, V extends FrameworkVersion> = PathBuilder<
  OwnPath<Resource, V>,
  ParentPath
> & {
  [Name in keyof Resource as MemberName<Name, ResolvedForVersion<Resource[Name], V>>]: Member<
    ResolvedForVersion<Resource[Name], V>,
    JoinPath<ParentPath, OwnPath<Resource, V>>,
    V
  >
}

/** `never` leaves a member out: the field `path`, and everything that the framework version doesn't have. */
type MemberName<Name, Declared> = Name extends 'path' ? never : [Declared] extends [undefined] ? never : Name

type Member<Declared, ResourcePath extends string, V extends FrameworkVersion> = [Declared] extends [
  Operation<infer List, infer Method>,
]
  ? OperationFunction<Method, List, JoinPath<ResourcePath, PathIn<List>>>
  : CatalogueNode<Declared, ResourcePath, V>

/** The function `uri` of a resource. Resources without a path don't have this function. */
type PathBuilder<ResourcePath extends string, ParentPath extends string> = ResourcePath extends ''
  ? unknown
  : { uri(...ids: PathIds<JoinPath<ParentPath, ResourcePath>>): string }

/** The path that is declared for a resource, without that of its parent. */
type OwnPath<Resource, V extends FrameworkVersion> = Resource extends { path: infer ResourcePath }
  ? Extract<ResolvedForVersion<ResourcePath, V>, string>
  : ''

type JoinPath<ParentPath extends string, ResourcePath extends string> = ResourcePath extends `/rest/${string}`
  ? ResourcePath
  : `${ParentPath}${ResourcePath}`

/** The function of an operation. It returns a path, passes a URL to a callback, or sends a request. */
type OperationFunction<Method, List extends ParameterList, FullPath extends string> = Method extends 'buildPath'
  ? (...args: OperationArguments<List, FullPath>) => string
  : Method extends 'buildFullUrl'
    ? (...args: [...OperationArguments<List, FullPath>, callback: (url: string) => void]) => void
    : (
        ...args: [
          ...OperationArguments<List, FullPath>,
          onSuccess?: ((response: ResponseOf<List> | undefined) => void) | undefined,
          events?: RequestEvents | undefined,
        ]
      ) => void

/** One argument for each id in the path, unless a parameter sets the id, and one argument for each parameter. */
type OperationArguments<List extends ParameterList, FullPath extends string> = [
  ...([Extract<List[number], { setsPathId: true }>] extends [never] ? PathIds<FullPath> : []),
  ...ParameterArguments<List>,
]

/** One argument for each placeholder in the path. Only the argument for `{id?}` can be null or undefined. */
type PathIds<FullPath extends string> = FullPath extends `${string}{${infer Name}}${infer Rest}`
  ? [id: PathId<Name> | (Name extends `${string}?` ? null | undefined : never), ...PathIds<Rest>]
  : []
type PathId<Name extends string> = number | string | ArgumentName<Name>

type ParameterArguments<List> = List extends readonly [infer First, ...infer Rest]
  ? [...(First extends Parameter<infer Args> ? Args : []), ...ParameterArguments<Rest>]
  : []

type PathIn<List> = List extends readonly [infer First extends Path, ...unknown[]] ? First : ''

/** The type that `returns` declares for the response, or else unknown. */
type ResponseOf<List extends ParameterList> = [Extract<List[number], Returns<unknown>>] extends [never]
  ? unknown
  : Extract<List[number], Returns<unknown>>['response']
