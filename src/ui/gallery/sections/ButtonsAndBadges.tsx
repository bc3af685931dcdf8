import { Building2, CircleCheck, Pencil, Plus, Trash2 } from "lucide-react";
import { useState } from "react";
import { Example } from "@/ui/gallery/Example";
import { Avatar } from "@/ui/kit/Avatar";
import { Badge, type BadgeVariant, badgeVariants } from "@/ui/kit/Badge";
import { Button, buttonVariants } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { HUES, type HueName } from "@/ui/kit/hues";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { MonthArrowButton } from "@/ui/kit/MonthArrowButton";
import { RoundButton } from "@/ui/kit/RoundButton";
import { UnreadBadge } from "@/ui/kit/UnreadBadge";

const hues = Object.keys(HUES) as HueName[];
const variants = Object.keys(buttonVariants) as (keyof typeof buttonVariants)[];
const people = ["AA", "AB", "BH", "CH", "DE", "ES", "FE", "GI", "HA", "IN", "JA", "VD", "RS"];

export function ButtonsAndBadges() {
  const [isChecked, setIsChecked] = useState<boolean | "indeterminate">("indeterminate");

  return (
    <>
      {([false, true] as const).map((disabled) => (
        <Example key={String(disabled)} title={disabled ? "Buttons, disabled" : "Buttons"}>
          {variants.map((variant) => (
            <Button key={variant} variant={variant} disabled={disabled}>
              {variant}
            </Button>
          ))}
        </Example>
      ))}
      <Example title="Button sizes">
        <Button size="sm">Small</Button>
        <Button>Medium</Button>
        <Button size="lg" variant="primary">
          Large
        </Button>
        <Button variant="primary">
          <Icon icon={Plus} size={14} />
          Add client
        </Button>
        <IconButton icon={Pencil} size="icon" title="Edit" />
        <IconButton icon={Trash2} variant="danger" title="Delete" />
      </Example>
      <Example title="Round buttons: filled, bare, on the window's dark frame, and a calendar's">
        <RoundButton icon={Plus} aria-label="Add" />
        <RoundButton icon={Plus} aria-label="Add" surface="bare" />
        <div className="rounded-control bg-chrome p-1">
          <RoundButton icon={Plus} aria-label="Add" surface="chrome" />
        </div>
        <MonthArrowButton direction="previous" onClick={() => {}} />
        <MonthArrowButton direction="next" onClick={() => {}} />
      </Example>
      <Example title="Badges">
        {(Object.keys(badgeVariants) as BadgeVariant[]).map((variant) => (
          <Badge key={variant} variant={variant}>
            {variant}
          </Badge>
        ))}
        <Badge variant="success">
          <Icon icon={CircleCheck} size={11} />
          With an icon
        </Badge>
        <UnreadBadge count={3} />
      </Example>
      <Example title="Avatars">
        {people.map((initials) => (
          <Avatar key={initials} initials={initials} />
        ))}
        <Avatar initials="AA" size={20} />
        <Avatar initials="AA" size={56} />
        <Avatar initials="AA" size={38} shape="square" tone="teal" />
        <Avatar initials="AA" size={38} tone="danger" title="A tone's colours" />
      </Example>
      <Example title="Hues">
        {hues.map((hue) => (
          <div key={hue} className="grid w-28 justify-items-center gap-2">
            <span className={cn("rounded-tile px-3 py-2", HUES[hue].soft)}>{hue}</span>
            <span className={cn("h-2 w-full rounded-full", HUES[hue].solid)} />
            <span className={cn("rounded-tile border px-3", HUES[hue].border, HUES[hue].text)}>text</span>
            <Icon icon={Building2} color={hue} size={20} />
          </div>
        ))}
      </Example>
      <Example title="Checkboxes">
        <Checkbox checked={isChecked} onCheckedChange={setIsChecked} aria-label="Mixed until clicked" />
        <Checkbox checked onCheckedChange={() => {}} disabled aria-label="On, disabled" />
        <Checkbox checked={false} onCheckedChange={() => {}} disabled aria-label="Off, disabled" />
      </Example>
    </>
  );
}
