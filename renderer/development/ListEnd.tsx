interface ListEndProps {
  /** How many entries the list has, and how many it can have. */
  count: number
  most: number
  what: string
}

/** Below a list that may go on elsewhere: nobody should take its end for the last entry there is. */
export function ListEnd({ count, most, what }: ListEndProps) {
  if (count < most) return null
  return (
    <p className="development-list-end muted small">
      At most {most.toLocaleString()} {what} are listed.
    </p>
  )
}
